// Builds host and preload script for the installed program into `dist/host`, and its tool servers into `dist/mcp`: `node_modules/.bin/node shell/electron/build.ts`.
import { join } from 'node:path';
import { build, type InlineConfig } from 'vite';
import { buildToolServers } from '../../tools/toolServers.ts';

const root = join(import.meta.dirname, '..', '..');
const outDir = join(root, 'dist', 'host');
const common: InlineConfig = { root, configFile: false, publicDir: false, logLevel: 'warn' };

// The packages that the host uses are installed beside it; only its own modules are put together.
await build({
  ...common,
  build: {
    ssr: true,
    target: 'node24',
    outDir,
    emptyOutDir: true,
    sourcemap: true,
    rolldownOptions: {
      input: {
        start: join(import.meta.dirname, 'start.ts'),
        contract: join(import.meta.dirname, 'contract.ts'),
      },
      external: ['electron'],
      output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
    },
  },
});

// In its sandbox the preload script can load nothing but the platform's own module.
await build({
  ...common,
  ssr: { noExternal: true },
  build: {
    ssr: true,
    target: 'node24',
    outDir,
    emptyOutDir: false,
    rolldownOptions: {
      input: join(import.meta.dirname, 'preload.ts'),
      external: ['electron'],
      output: { format: 'cjs', entryFileNames: 'preload.cjs' },
    },
  },
});

// Outside the archive that holds the packages.
await buildToolServers();
