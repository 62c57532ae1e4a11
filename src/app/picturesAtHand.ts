// Icons and the pictures of loading, empty and failed pages are fetched ahead: they are needed most when the network
// has gone. The browser draws a picture without a new request for as long as an `Image` refers to it.
import { quietMoment } from '@/platform/quietMoment';

const files = Object.keys(
  import.meta.glob([
    '/public/static/icons/**/*',
    '/public/static/images/tabbar/*',
    '/public/static/images/messagelist/{*_white,*_black,qrvkefu}.png',
    '/public/static/images/{failed.svg,nodata.png,qrv_ip6.png,chattx.jpg,watermark.svg}',
  ]),
);

const held = new Map<string, HTMLImageElement>();

function hold(file: string): Promise<unknown> {
  const picture = new Image();
  held.set(file, picture);
  return new Promise((resolve) => {
    picture.onload = resolve;
    picture.onerror = () => resolve(held.delete(file));
    picture.src = file.slice('/public'.length);
  });
}

/** Each picture takes a slow phone about 10 ms, so all at once would delay a tap. */
async function fetchMissing(): Promise<void> {
  for (const file of files) {
    await quietMoment();
    // The rest is fetched when the network is back.
    if (!navigator.onLine) return;
    if (!held.has(file)) await hold(file);
  }
}

export function keepPicturesAtHand(): void {
  void fetchMissing();
  window.addEventListener('online', () => void fetchMissing());
}
