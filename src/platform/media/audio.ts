// Plays a recording.

/**
 * Starts the recording at this address and returns the function that stops it. `onEnd` is called when the recording
 * has played to its end or could not be played, but not when it was stopped.
 */
export function playAudio(url: string, onEnd: (outcome: 'played' | 'failed') => void): () => void {
  const audio = new Audio(url);
  let isOver = false;

  function end(outcome: 'played' | 'failed'): void {
    if (!isOver) onEnd(outcome);
    isOver = true;
  }

  audio.onended = () => end('played');
  audio.onerror = () => end('failed');
  audio.play().catch(() => end('failed'));

  return () => {
    isOver = true;
    audio.pause();
  };
}
