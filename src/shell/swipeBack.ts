// On iOS a swipe from the left edge closes the page. A real iPhone's browser has that gesture already.

export function followSwipes(shell: HTMLElement, goBack: () => void): void {
  if ('standalone' in navigator) return;
  let from: Touch | undefined;

  shell.addEventListener(
    'touchstart',
    ({ touches }) => {
      const [touch, second] = touches;
      from = touch && !second && touch.clientX < 20 ? touch : undefined;
    },
    { passive: true },
  );

  shell.addEventListener('touchend', ({ changedTouches: [to] }) => {
    if (!from || !to) return;
    const aside = to.clientX - from.clientX;
    if (aside > 80 && aside > 2 * Math.abs(to.clientY - from.clientY)) goBack();
    from = undefined;
  });
}
