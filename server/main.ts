// Serves the built app and the local service on one port.
import { createAdaptorServer, type HttpBindings } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { contentPolicy } from './contentPolicy';
import { answersTo, giveUpHost, giveUpPort, portOfEnvironment, serviceOfEnvironment } from './environment';
import { isServiceAddress } from './service';
import { upgradeTo } from './upgrade';

const port = portOfEnvironment();
const builtApp = fileURLToPath(new URL('../app', import.meta.url));
const service = serviceOfEnvironment(fileURLToPath(new URL('../../data', import.meta.url)));

const styles = readFileSync(join(builtApp, 'index.html'), 'utf8').matchAll(/<style[^>]*>(.*?)<\/style>/gs);
const styleHashes = Array.from(
  styles,
  ([, style = '']) => `'sha256-${createHash('sha256').update(style).digest('base64')}'`,
);
const policy = contentPolicy(styleHashes);

const app = new Hono<{ Bindings: HttpBindings }>();
app.use(async (c, next) =>
  answersTo(c.req.header('Host'))
    ? next()
    : c.text('This service answers only to localhost. HOST=0.0.0.0 npm start opens it to others.', 421),
);
app.use(compress());
app.use(async (c, next) => (isServiceAddress(c.req.path) ? service.fetch(c.req.raw, c.env) : next()));
app.use(
  serveStatic({
    root: builtApp,
    precompressed: true,
    onFound(_, c) {
      const { path } = c.req;
      const lasting = path.includes('/assets/') && 'public, max-age=31536000, immutable';
      c.header(
        'Cache-Control',
        lasting || (path.startsWith('/static/') ? 'public, max-age=3600' : 'no-cache'),
      );
      c.header('Content-Security-Policy', policy);
      c.header('X-Content-Type-Options', 'nosniff');
    },
  }),
);

const upgrade = upgradeTo(service);

/** Ends a reply that nobody fetches. The app waits for no reply that long, and a film that was paused is asked for again. */
const mostSilentMs = 5 * 60_000;

function listenOn(hostname: string, onListening?: () => void): void {
  const server = createAdaptorServer(app);
  // Without it, some connections of a crowd that opens the app at once are lost.
  const backlog = 4096;
  server.listen({ port, host: hostname, backlog }, onListening);
  server.on('upgrade', upgrade);
  server.setTimeout(mostSilentMs);
  server.on('error', (failure: NodeJS.ErrnoException) => {
    // A machine without IPv6 has only the first of its two own addresses.
    if (hostname === '::1' && failure.code !== 'EADDRINUSE') return;
    if (failure.code === 'EADDRINUSE' || failure.code === 'EACCES')
      giveUpPort(port, failure.code === 'EACCES' ? 'is not yours to use' : 'is taken');
    giveUpHost(failure);
  });
}

const announce = () => console.info(`Quorvi考研 is at http://localhost:${port}`);

// The passwords of the sample accounts are public, so other machines get in only when HOST says so.
listenOn(process.env.HOST || '127.0.0.1', announce);
if (!process.env.HOST) listenOn('::1');

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    service.close();
    process.exit(0);
  });
}
