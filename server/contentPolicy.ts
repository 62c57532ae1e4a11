// What the app's page may load, run and connect to.
import { settings } from '@/settings';

export function contentPolicy(styleHashes: string[]): string {
  const api = settings.apiOrigin;
  return [
    `default-src 'self'`,
    `script-src 'self' 'wasm-unsafe-eval'`,
    ['style-src', `'self'`, ...styleHashes].join(' '),
    `style-src-attr 'unsafe-inline'`,
    `img-src 'self' data: blob: https:`,
    `media-src 'self' blob: https:`,
    `connect-src 'self' blob: ${api} ${api.replace(/^http/, 'ws')}`.trimEnd(),
    // the in-app web page opens addresses that the content names
    `frame-src 'self' https: http:`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `frame-ancestors 'self'`,
  ].join('; ');
}
