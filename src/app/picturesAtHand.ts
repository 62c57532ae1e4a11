// Icons and the pictures of loading, empty and failed pages are fetched ahead: they are needed most when the network
// has gone. A picture that the document holds on to is drawn without asking again, however old it is.

const files = Object.keys(
  import.meta.glob([
    '/public/static/icons/**/*',
    '/public/static/images/tabbar/*',
    '/public/static/images/messagelist/{*_white,*_black,qrvkefu}.png',
    '/public/static/images/{failed.svg,nodata.png,qrv_ip6.png,chattx.jpg,watermark.svg}',
  ]),
);

const held = new Map<string, HTMLImageElement>();

function fetchMissing(): void {
  for (const file of files) {
    if (held.has(file)) continue;
    const picture = new Image();
    picture.addEventListener('error', () => held.delete(file));
    picture.src = file.slice('/public'.length);
    held.set(file, picture);
  }
}

export function keepPicturesAtHand(): void {
  fetchMissing();
  window.addEventListener('online', fetchMissing);
}
