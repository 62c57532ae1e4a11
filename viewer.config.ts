// Builds the contract viewer. It has a build of its own, so that the PDF library stays out of the app's files.
import vue from '@vitejs/plugin-vue';
import { cpSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { browsers, here, layoutUnit } from './vite.config.ts';

const base = '/hybrid/html/pdf-viewer/';
const outDir = here(`./dist/app${base}`);
const cmaps = here('./node_modules/pdfjs-dist/cmaps');

/** The library fetches its character maps by name when a document needs them, so no import leads the build to them. */
const characterMaps: Plugin = {
  name: 'character-maps',
  writeBundle: () => cpSync(cmaps, join(outDir, 'cmaps'), { recursive: true }),
  configureServer({ middlewares }) {
    middlewares.use(`${base}cmaps`, (request, response, next) => {
      const name = readdirSync(cmaps).find((known) => request.url === `/${known}`);
      if (name) response.end(readFileSync(join(cmaps, name)));
      else next();
    });
  },
};

/** If the worker fails to start, the library imports the worker's module itself and needs its exports. */
const keepExports: Plugin = {
  name: 'keep-exports',
  options: (options) => ({ ...options, preserveEntrySignatures: 'strict' }),
};

export default defineConfig({
  root: here('./src/contractViewer'),
  base,
  envDir: here('.'),
  cacheDir: here('./node_modules/.vite-viewer'),
  define: { __VUE_OPTIONS_API__: false },
  plugins: [vue(), characterMaps],
  css: { postcss: { plugins: [layoutUnit] } },
  resolve: { alias: [{ find: '@', replacement: here('./src') }] },
  worker: { format: 'es', plugins: () => [keepExports] },
  build: {
    outDir,
    emptyOutDir: true,
    target: browsers,
    modulePreload: { polyfill: false },
    // The PDF library is that large.
    chunkSizeWarningLimit: 650,
  },
});
