// `npm run walk`: opens all views of the bills side by side and names what contradicts what.
import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { ensurePrograms } from './machine.ts';
import { ensurePage } from './page.ts';
import { Findings } from './walk/Findings.ts';
import { report } from './walk/report.ts';
import { walkThrough } from './walk/walkThrough.ts';
import { writeThrough } from './walk/writeThrough.ts';

const { values } = parseArgs({
  options: {
    /** Only the clocks of these days. */
    day: { type: 'string', multiple: true },
    /** Only scopes and views of several, such as "home", or periods, with one of these texts in their names. */
    scope: { type: 'string', multiple: true },
    period: { type: 'string', multiple: true },
    /** Only forms with one of these texts in their names. */
    form: { type: 'string', multiple: true },
    /** "reading" or "writing"; both without it. */
    only: { type: 'string' },
    /** Writes all contradictions there, from the first on; the terminal shows some of each kind at the end. */
    out: { type: 'string' },
    /** Products that run at once. */
    products: { type: 'string', default: '3' },
  },
});

// Each product that is started listens for the end of this program.
process.setMaxListeners(0);
ensurePrograms({ virtualDisplay: true });
await ensurePage();
const started = performance.now();
const findings = new Findings();
const stop = new AbortController();
// What was found until then is told.
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => stop.abort());
const { out } = values;
const onProgress = (step: string) => {
  const seconds = Math.round((performance.now() - started) / 1000);
  const contradictions = findings.contradictions();
  if (out) writeFileSync(out, report(contradictions));
  console.log(`${seconds} s: ${step}: ${findings.pairs} pairs, ${contradictions.length} contradict each other`);
};
const selection = {
  days: values.day,
  forms: values.form,
  scopes: values.scope,
  periods: values.period,
  products: Number(values.products),
  signal: stop.signal,
  onProgress,
};
if (values.only !== 'writing') await walkThrough(findings, selection);
if (values.only !== 'reading' && !stop.signal.aborted) await writeThrough(findings, selection);
const contradictions = findings.contradictions();
console.log(report(contradictions, 3));
const minutes = ((performance.now() - started) / 60_000).toFixed(1);
console.log(`${findings.pairs} pairs compared in ${minutes} minutes, ${contradictions.length} contradict each other`);
process.exit(contradictions.length ? 1 : 0);
