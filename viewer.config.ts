// Builds the contract viewer. It has a build of its own, so that the PDF library stays out of the app's files.
import vue from '@vitejs/plugin-vue';
import { defineConfig, type Plugin } from 'vite';
import { browsers, here, layoutUnit } from './vite.config.ts';

const base = '/hybrid/html/pdf-viewer/';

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
  plugins: [vue()],
  css: { postcss: { plugins: [layoutUnit] } },
  resolve: { alias: [{ find: '@', replacement: here('./src') }] },
  worker: { format: 'es', plugins: () => [keepExports] },
  build: {
    outDir: here(`./dist/app${base}`),
    emptyOutDir: true,
    target: browsers,
    modulePreload: { polyfill: false },
    // The PDF library is that large.
    chunkSizeWarningLimit: 650,
  },
});
