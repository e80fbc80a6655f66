import path from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { aliases, cacheFolder, outFolder } from './vite.common.ts';
import { more, serviceOrigins, serviceSettings, signInFrame } from './vite.service.ts';

const contentPolicy = [
  "default-src 'self'",
  // Light presets run in an interpreter of their own, which is compiled at run time; their code never is.
  `script-src 'self' 'unsafe-inline' 'wasm-unsafe-eval'${more('LUMIVANE_SCRIPT_HOSTS')}`,
  "style-src 'self' 'unsafe-inline'",
  `img-src 'self' data: blob:${more('LUMIVANE_IMAGE_HOSTS')}`,
  `connect-src 'self'${serviceOrigins}${more('LUMIVANE_SERVICE_HOSTS')}`,
  `frame-src 'self'${more('LUMIVANE_FRAME_HOSTS')}`,
  `worker-src 'self' blob:${more('LUMIVANE_SCRIPT_HOSTS')}`,
  "form-action 'self'",
  "base-uri 'none'",
].join('; ');

const addContentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: () => [{
    tag: 'meta',
    attrs: { 'http-equiv': 'Content-Security-Policy', content: contentPolicy },
    injectTo: 'head-prepend',
  }, ...serviceSettings],
};

/** Without a Chinese font on the computer, Chinese texts would begin as empty boxes: they wait for ours. */
const chineseWaits: Plugin = {
  name: 'chinese-waits',
  generateBundle(_, files) {
    for (const file of Object.values(files)) {
      if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue;
      file.source = String(file.source).replace(
        /@font-face\s*{[^}]*Noto Sans SC[^}]*}/g,
        (face) => face.replace(/font-display:\s*swap/, 'font-display:block'),
      );
    }
  },
};

/** The page. */
export default defineConfig({
  root: path.resolve(import.meta.dirname, 'src/renderer'),
  base: './',
  plugins: [react(), tailwindcss(), addContentPolicy, chineseWaits, signInFrame],
  cacheDir: cacheFolder,
  resolve: { alias: aliases },
  worker: { format: 'es' },
  server: { host: '127.0.0.1' },
  build: {
    outDir: path.join(outFolder, 'page'),
    emptyOutDir: true,
    target: 'chrome140',
    // The content policy allows no fonts from data addresses.
    assetsInlineLimit: (file) => (file.endsWith('.woff2') ? false : undefined),
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: {
        // The browser compiles all functions while it loads them, and the first click on a page does not wait for it.
        postBanner: '//# allFunctionsCalledOnLoad',
        codeSplitting: {
          groups: [{
            name: 'framework',
            test: /node_modules[\\/](react|react-dom|scheduler|react-router|zustand|i18next)[\\/]/,
          }],
        },
      },
    },
  },
});
