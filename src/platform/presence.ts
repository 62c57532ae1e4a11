// The signs by which the app knows that somebody is there: touches, and films that play on. An open page alone proves
// nothing, because a phone can lie there all night.

const minute = 60_000;

/**
 * For how long a sign holds. With the app in front, the student may be taking notes. In the background, only a film counts,
 * whose events the browser can delay by a minute.
 */
const holds = { visible: 15 * minute, hidden: 1.5 * minute };

/** A film that has played for this long without a touch plays for nobody any more. */
const longestUntouched = 4 * 60 * minute;

export interface Sign {
  /** Whether a film is on the screen, be it running or paused. */
  hasFilm: boolean;
  /** For how long this sign holds if no other follows, in ms. */
  holdsFor: number;
}

type Follow = (sign: Sign) => void;

const followers = new Set<Follow>();
let touchedAt = 0;

function tellAll(): void {
  const hasFilm = document.querySelector('video') !== null;
  for (const follow of followers) follow({ hasFilm, holdsFor: holds[document.visibilityState] });
}

function touched(): void {
  touchedAt = Date.now();
  tellAll();
}

/** Every player calls this while its film moves on. */
export function filmMoved(): void {
  if (Date.now() - touchedAt <= longestUntouched) tellAll();
}

const touches = ['pointerdown', 'keydown', 'wheel', 'visibilitychange'];

/** Calls `follow` at each sign, until the returned function is called. */
export function followPresence(follow: Follow): () => void {
  touchedAt = Date.now();
  followers.add(follow);
  for (const type of touches) document.addEventListener(type, touched, { capture: true, passive: true });
  return () => {
    followers.delete(follow);
    if (followers.size > 0) return;
    for (const type of touches) document.removeEventListener(type, touched, { capture: true });
  };
}
