// The content security policy: what the app may load, run and connect to.
import { settings } from '@/settings';

/** The app may call every host that a setting names, and open sockets to it. */
const hosts = new Set(
  Object.values(settings)
    .flatMap((value) => (typeof value === 'string' && /^https?:/.test(value) ? [new URL(value).origin] : []))
    .flatMap((origin) => [origin, origin.replace(/^http/, 'ws')]),
);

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
