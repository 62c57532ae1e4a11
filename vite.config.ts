// Builds the app (dist/app). The same file with `--ssr` builds the local service (dist/server).
import vue from '@vitejs/plugin-vue';
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import icons from 'unplugin-icons/vite';
import { defineConfig, type Plugin, type Rolldown } from 'vite';
import { rpx } from './src/utils/rpx.ts';

export const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const homeTab = here('./src/pages/index/index.vue');
const pageTable = here('./src/pages/pageCode.ts');
const downloadPages = here('./src/pages/teach/downVideoList/');

export const browsers = ['safari16', 'ios16', 'chrome111'];

/** Converts the lengths that style sheets write as `20rpx`. */
export const layoutUnit = {
  postcssPlugin: 'layout-unit',
  Declaration(declaration: { value: string }) {
    declaration.value = declaration.value.replace(/(-?\d*\.?\d+)rpx\b/g, (_, units) => rpx(Number(units)));
  },
};

/** The typesetter names each of its fonts in three formats; one is enough for every browser that runs the app. */
const oneFontFormat = {
  postcssPlugin: 'one-font-format',
  Once(root: { walkDecls(name: string, visit: (declaration: { value: string }) => void): void }) {
    root.walkDecls('src', (declaration) => {
      declaration.value = declaration.value.replace(/, *url\([^)]*\) format\("(woff|truetype)"\)/g, '');
    });
  },
};

/** In the head, style sheets would hold back the splash. */
const splashFirst: Plugin = {
  name: 'splash-first',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const styles = html.match(/ *<link rel="stylesheet".*\n/g) ?? [];
      return styles
        .reduce((rest, style) => rest.replace(style, ''), html)
        .replace('  </body>', `${styles.join('')}  </body>`);
    },
  },
};

/** The chunks that hold these modules, with all that they import. */
function chunksFor(bundle: Rolldown.OutputBundle, isWanted: (id: string) => boolean) {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  // A set that grows while it is walked: what the imports import is needed, too.
  const needed = new Set(chunks.filter(({ moduleIds }) => moduleIds.some(isWanted)));
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk);
  }
  return [...needed];
}

/**
 * Whatever the entry imports, at once or late; but of the pages in their table only those of the downloads, and of the
 * home tab only what comes with it: its other ways need a network.
 */
function modulesToDownloads(build: Rolldown.PluginContext): Set<string> {
  const needed = new Set([here('./src/main.ts')]);
  for (const id of needed) {
    if (id === homeTab) continue;
    const { importedIds = [], dynamicallyImportedIds = [] } = build.getModuleInfo(id) ?? {};
    const late = dynamicallyImportedIds.filter((page) => id !== pageTable || page.startsWith(downloadPages));
    for (const next of [...importedIds, ...late]) needed.add(next);
  }
  return needed;
}

const tabIcons = readdirSync(here('./public/static/images/tabbar')).map((name) => `tabbar/${name}`);
const offlinePictures = ['icon.svg', 'failed.svg', 'nodata.png', ...tabIcons].map(
  (name) => `static/images/${name}`,
);

/** Writes the service worker, with the list of the files that it keeps. */
const offlineCopy: Plugin = {
  name: 'offline-copy',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const modules = modulesToDownloads(this);
      const code = chunksFor(bundle, (id) => modules.has(id)).flatMap(({ fileName, viteMetadata }) => [
        fileName,
        ...(viteMetadata?.importedCss ?? []),
        ...[...(viteMetadata?.importedAssets ?? [])].filter((name) => name.endsWith('.wasm')),
      ]);
      const files = [...new Set(['', ...code, ...offlinePictures])].map((name) => `/${name}`);
      const page = bundle['index.html'];
      const entry = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry)?.fileName;
      if (page?.type !== 'asset' || !entry) this.error('The offline copy has no page to start with.');
      const pictures = offlinePictures.map((name) => readFileSync(here(`./public/${name}`)));
      const name = [files.join(), page.source, ...pictures]
        .reduce((hash, content) => hash.update(content), createHash('sha256'))
        .digest('hex');
      const worker = readFileSync(here('./src/platform/offline/worker.js'), 'utf8');
      const source = `const copy = ${JSON.stringify({ name, entry, files })};\n${worker}`;
      this.emitFile({ type: 'asset', fileName: 'offline.js', source });
    },
  },
};

/** The small modules that most pages use. The build puts those that several pages share into one file. */
const everydayParts =
  /~icons|src\/(api|utils|platform|questions\/bank|components\/(layout|form|sheets|states|marks|actions))\/[^/]+$|ChartHost|useCamera|usePictureUpload|chat\/(tutors|unread)|practiceNav/;

export default defineConfig(({ isSsrBuild }) => ({
  // Every component has a setup function, the controls' too; Vue leaves out what only the older style needs.
  define: { __VUE_OPTIONS_API__: false },
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), splashFirst, !isSsrBuild && offlineCopy],
  // The dev server does not look into workers: it would find this one during the first take, which then waits.
  optimizeDeps: { include: ['@breezystack/lamejs'] },
  css: { postcss: { plugins: [oneFontFormat, layoutUnit] } },
  resolve: {
    alias: [
      { find: '@server', replacement: here('./server') },
      { find: '@tests', replacement: here('./tests') },
      { find: '@', replacement: here('./src') },
    ],
  },
  build: isSsrBuild
    ? { outDir: 'dist/server', ssr: 'server/main.ts', copyPublicDir: false }
    : {
        outDir: 'dist/app',
        target: browsers,
        assetsInlineLimit: 0,
        modulePreload: { polyfill: false },
        // The chart library is that large; it comes with the first chart.
        chunkSizeWarningLimit: 650,
        rolldownOptions: {
          output: {
            codeSplitting: {
              groups: [
                // The first load is what the entry and the home tab import, and nothing else. One large file packs better
                // than a dozen small ones; the entry stays apart, since it changes with every page.
                {
                  name: 'core',
                  tags: ['$initial'],
                  test: /node_modules|preload-helper|src\/(shell|platform|api|utils|components|features|pages)\/(?!tokens)/,
                },
                // Left alone, each small module that two pages share is a file, and a page waits for twenty round trips.
                {
                  name: 'parts',
                  minShareCount: 2,
                  test: everydayParts,
                },
                { name: 'richText', minShareCount: 2, test: /src\/components\/richText\// },
                { name: 'kit', minShareCount: 2, test: /src\/questions\/(answers|session|screen)\// },
                { name: 'controls', test: /node_modules\/(@vant|vant)\// },
              ],
            },
          },
        },
      },
}));
