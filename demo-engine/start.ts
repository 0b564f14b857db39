// The engine's entry. What it runs is compiled once: it starts with each workspace and each test.
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

enableCompileCache(join(import.meta.dirname, '..', 'node_modules', '.cache', 'demo-engine'));
await import('./run.ts');
