// `npm run bench [-- name]`: a row for each figure that the product must reach, and a last line that counts the short ones.
import { globSync } from 'node:fs';
import { join } from 'node:path';
import { ensurePrograms } from './machine.ts';
import { ensurePage, root } from './page.ts';

export interface BenchRow {
  name: string;
  measured: number;
  bar: number;
  unit: string;
}

ensurePrograms();
await ensurePage();
const [wanted] = process.argv.slice(2);
let short = 0;
for (const file of globSync('tools/bench/*.ts', { cwd: root }).sort()) {
  if (wanted && !file.includes(wanted)) continue;
  const bench = (await import(join(root, file))) as {
    rows(): Promise<BenchRow[]> | AsyncIterable<BenchRow>;
  };
  for await (const row of await bench.rows()) {
    const ok = row.measured <= row.bar;
    if (!ok) short += 1;
    const figures =
      `${row.measured.toFixed(2)} ${row.unit}`.padStart(14) + `   at most ${row.bar} ${row.unit}`.padEnd(24);
    console.log(`${row.name.padEnd(64)}${figures}${ok ? 'ok' : 'short'}`);
  }
}
console.log(`${short} short`);
process.exit(short > 0 ? 1 : 0);
