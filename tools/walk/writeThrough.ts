import { setTimeout as delay } from 'node:timers/promises';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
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

const fieldOf = ({ part = '[data-dialog-content]' }: Form) => `${part} input[inputmode="decimal"]`;

/** The button that saves, as long as it can be pressed. */
const saveOf = ({ part, save }: Form, language: string) =>
  part && save
    ? `[...document.querySelectorAll('${part} button:enabled')].find(each => each.textContent === ${JSON.stringify(textIn(language, save))})`
    : `document.querySelector('[data-dialog-content] button[type="submit"]:enabled')`;

function typed(value: number, { group, decimal }: Writer): string {
  const [whole = '', decimals] = (value < 1 ? value.toFixed(3) : value > 1000 ? value.toFixed(2) : `${value}`).split(
    '.',
  );
  return whole.replaceAll(/\B(?=(\d{3})+$)/g, group) + (decimals ? decimal + decimals : '');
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
        if (trial === "a colleague's change" && !form.colleague) continue;
        count++;
        const value = { amount: 12_573.1 + 1000 * count, share: (900 - count) / 1000, percentage: 20 + count }[
          form.takes
        ];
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
  const opener = form.opener && textIn(writer.language, form.opener);
  if (opener && !(await tour.press(opener))) throw new Error(`${form.address} has no button "${opener}"`);
  await control.click(fieldOf(form));
  await control.press('Control+a');
  await control.type(text);
  if (trial === "a colleague's change") await form.colleague?.change(tour);
  const before = await form.stored(tour);
  if (trial === 'a lost answer') {
    const { method, path } = form.call;
    await tour.fail([{ method, path: `/v1/qan/${path}`, answer: 'lose', times: 1 }]);
  }
  await press(control, form, writer.language, trial === 'a double click' ? 2 : 1);
  // Whoever is told that it failed tries again.
  if (await isUnsaved(control, form, writer.language)) {
    // A press that follows at once counts as the second of a double click.
    await delay(1000);
    await press(control, form, writer.language, 1);
  }
  const isSaved = !(await isUnsaved(control, form, writer.language));
  if (!isSaved) await control.press('Escape');

  const after = await form.stored(tour);
  const added = after.filter(number => !before.includes(number));
  const what = `"${text}" typed into "${form.name}" (${writer.language}) and saved with ${trial}`;
  const fact = { address: form.address, place: `form "${form.name}", ${trial}` };
  findings.add({ ...fact, of: what, amount: value, place: 'what was typed' });
  findings.add({ ...fact, of: what, amount: added[0] });
  findings.judge(added.length <= 1, { ...fact, of: `${what}: stored ${added.length} times`, amount: added[1] });
  findings.judge(isSaved, { ...fact, of: `${what}: still unsaved`, amount: undefined });
  if (trial === "a colleague's change" && form.colleague) {
    const survives = await form.colleague.survives(tour);
    findings.judge(survives, { ...fact, of: `${what}: what the colleague changed`, amount: undefined });
  }
}

/** Dialogs close once they are saved; elsewhere there is nothing to save any more. */
const isUnsaved = (control: ControlClient, form: Form, language: string) =>
  control.evaluate<boolean>(`!!${form.save ? saveOf(form, language) : `document.querySelector('${fieldOf(form)}')`}`);

async function press(control: ControlClient, form: Form, language: string, clicks: number): Promise<void> {
  const button = saveOf(form, language);
  const { x, y } = await control.waitFor<{ x: number; y: number }>(`(() => {
    const { left, top, width, height } = ${button}?.getBoundingClientRect() ?? {};
    return width && { x: left + width / 2, y: top + height / 2 };
  })()`);
  for (let click = 1; click <= clicks; click++) {
    for (const type of ['mousePressed', 'mouseReleased']) {
      await control.cdp('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: click });
    }
  }
  // Until the answer is there, the button is out of use.
  await delay(form.save ? 1000 : 300);
  if (!form.save) await control.waitFor(`!document.querySelector('${fieldOf(form)}') || !!${button}`);
  await control.evaluate('walk.settled()');
}
