import { setTimeout as delay } from 'node:timers/promises';
import type { Findings } from './Findings.ts';
import { type Form, FORMS, textIn } from './forms.ts';
import { startTour, type Tour } from './tour.ts';

/** How people of three countries type a number, with an interface in their language. */
const WRITERS = [
  { language: 'en', group: ',', decimal: '.' },
  { language: 'de', group: '.', decimal: ',' },
  { language: 'fr', group: ' ', decimal: ',' },
];
type Writer = (typeof WRITERS)[number];

const TRIALS = ['a click', 'a double click', 'a lost answer', "a colleague's change"] as const;
type Trial = (typeof TRIALS)[number];

const FIELD = '[data-dialog-content] input[inputmode="decimal"]';
const SUBMIT = '[data-dialog-content] button[type="submit"]';

function typed(value: number, { group, decimal }: Writer): string {
  const [whole = '', cents] = value.toFixed(value < 1 ? 3 : 2).split('.');
  return whole.replaceAll(/\B(?=(\d{3})+$)/g, group) + decimal + cents;
}

/** Types numbers into all forms, and compares what the engine has with what stood on the screen. */
export async function writeThrough(findings: Findings, onProgress: (step: string) => void): Promise<void> {
  await using tour = await startTour({ today: '2026-12-24', timeZone: 'Europe/Berlin' });
  let count = 0;
  for (const writer of WRITERS) {
    await tour.speak(writer.language);
    for (const form of FORMS) {
      // One country is enough to try what has nothing to do with its numbers.
      for (const trial of writer === WRITERS[0] ? TRIALS : TRIALS.slice(0, 1)) {
        count++;
        const value = form.isShare ? (900 - count) / 1000 : 12_573.1 + 1000 * count;
        await write(tour, findings, { form, writer, trial, value });
        onProgress(`${form.name}, ${writer.language}, ${trial}`);
      }
    }
  }
}

interface Attempt {
  form: Form;
  writer: Writer;
  trial: Trial;
  value: number;
}

async function write(tour: Tour, findings: Findings, { form, writer, trial, value }: Attempt): Promise<void> {
  const { control } = tour;
  const text = typed(value, writer);
  await tour.open(form.address);
  const opener = textIn(writer.language, form.opener);
  if (!(await tour.press(opener))) throw new Error(`${form.address} has no button "${opener}"`);
  await control.click(FIELD);
  await control.press('Control+a');
  await control.type(text);
  const understood = await control.evaluate<string>(
    `document.querySelector('${FIELD}').parentElement.querySelector('output')?.textContent ?? ''`,
  );
  if (trial === "a colleague's change") await form.colleague?.change(tour);
  const before = await form.stored(tour);
  if (trial === 'a lost answer') {
    const { method, path } = form.call;
    await tour.fail([{ method, path: `/v1/qan/${path}`, answer: 'lose', times: 1 }]);
  }
  await submit(tour, trial === 'a double click' ? 2 : 1);
  // Whoever is told that it failed tries again.
  if (await isOpen(tour)) {
    // A press that follows at once counts as the second of a double click.
    await delay(1000);
    await submit(tour, 1);
  }
  const closed = !(await isOpen(tour));
  if (!closed) await control.press('Escape');

  const after = await form.stored(tour);
  const added = after.filter(number => !before.includes(number));
  const what = `"${text}" typed into "${form.name}" (${writer.language}) and saved with ${trial}`;
  const fact = { address: form.address, place: `form "${form.name}", ${trial}` };
  findings.add({ ...fact, of: what, amount: value, place: 'what was typed' });
  findings.add({ ...fact, of: what, amount: added[0] });
  findings.judge(added.length <= 1, { ...fact, of: `${what}: stored ${added.length} times`, amount: added[1] });
  findings.judge(closed, { ...fact, of: `${what}: still open`, amount: understood });
  if (trial === "a colleague's change" && form.colleague) {
    const survives = await form.colleague.survives(tour);
    findings.judge(survives, { ...fact, of: `${what}: what the colleague changed`, amount: undefined });
  }
}

const isOpen = ({ control }: Tour) => control.evaluate<boolean>(`!!document.querySelector('${FIELD}')`);

async function submit({ control }: Tour, clicks: number): Promise<void> {
  const { x, y } = await control.waitFor<{ x: number; y: number }>(`(() => {
    const button = document.querySelector('${SUBMIT}:not(:disabled)');
    const { left, top, width, height } = button?.getBoundingClientRect() ?? {};
    return button && { x: left + width / 2, y: top + height / 2 };
  })()`);
  for (let click = 1; click <= clicks; click++) {
    for (const type of ['mousePressed', 'mouseReleased']) {
      await control.cdp('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: click });
    }
  }
  // It closes, or offers to try again.
  await control.waitFor(`!document.querySelector('${FIELD}') || !!document.querySelector('${SUBMIT}:not(:disabled)')`);
  await control.evaluate('walk.settled()');
}
