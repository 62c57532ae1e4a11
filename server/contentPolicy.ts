// The content security policy: what the app may load, run and connect to.
import { settings } from '@/settings';

/** Every setting whose name ends in "Origin" is a host that the app calls, or opens sockets to. */
const hosts = Object.entries(settings)
  .flatMap(([name, origin]) =>
    name.endsWith('Origin') && typeof origin === 'string' && origin ? [origin] : [],
  )
  .flatMap((origin) => [origin, origin.replace(/^http/, 'ws')]);

export function contentPolicy(styleHashes: string[]): string {
  return [
    `default-src 'self'`,
    `script-src 'self' 'wasm-unsafe-eval'`,
    ['style-src', `'self'`, ...styleHashes].join(' '),
    `style-src-attr 'unsafe-inline'`,
    `img-src 'self' data: blob: https:`,
    `media-src 'self' blob: https:`,
    ['connect-src', `'self'`, 'blob:', ...hosts].join(' '),
    // The in-app browser opens any address that the content links to.
    `frame-src 'self' https: http:`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `frame-ancestors 'self'`,
  ].join('; ');
}
