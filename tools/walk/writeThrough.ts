import { setTimeout as delay } from 'node:timers/promises';
import { readTypedNumber } from '#common/typedNumber.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import type { Findings } from './Findings.ts';
import { type Form, FORMS, type Kind, KINDS, MARK, textIn, type Write } from './forms.ts';
import { startTour, type Tour } from './tour.ts';

const TRIALS = ['a click', "a colleague's change", 'a double click'] as const;
type Trial = (typeof TRIALS)[number];

interface Writer {
  /** Of the interface. */
  language: string;
  group: string;
  decimal: string;
  /** What happens to them. */
  trials: readonly Trial[];
}

/** How people of three countries type a number. */
const WRITERS: Writer[] = [
  { language: 'en', group: ',', decimal: '.', trials: TRIALS.slice(0, 1) },
  { language: 'de', group: '.', decimal: ',', trials: TRIALS.slice(1, 2) },
  { language: 'fr', group: ' ', decimal: ',', trials: TRIALS.slice(2) },
];

interface Selection {
  /** Only forms with one of these texts in their names. */
  forms?: string[] | undefined;
  products: number;
  /** Ends the walk early. */
  signal: AbortSignal;
  /** Called after each step. */
  onProgress: (step: string) => void;
}

/** Types numbers into all forms, and compares what the engine has with what stood on the screen. */
export async function writeThrough(findings: Findings, selection: Selection): Promise<void> {
  const { forms: parts, products, signal, onProgress } = selection;
  const chosen = FORMS.filter(({ name }) => !parts || parts.some(part => name.includes(part)));
  const work = async (forms: readonly Form[]) => {
    await using tour = await startTour({ today: '2026-12-24', timeZone: 'Europe/Berlin' });
    for (const writer of WRITERS) {
      await tour.speak(writer.language);
      for (const form of forms) {
        for (const trial of writer.trials) {
          if (signal.aborted) return;
          if (trial === "a colleague's change" && !form.colleague) continue;
          const time = TRIALS.indexOf(trial) + 18 * (FORMS.indexOf(form) % 3);
          const tell: Tell = (isTrue, amount) =>
            findings.judge(isTrue, {
              address: form.address,
              place: `form "${form.name}"`,
              of: `${writer.language}, saved with ${trial}`,
              amount,
            });
          try {
            await write(tour, { form, writer, trial, time }, tell);
          } catch (error) {
            tell(false, String(error));
            await tour.control.press('Escape');
          }
          onProgress(`${form.name}, ${writer.language}, ${trial}`);
        }
      }
    }
  };
  const subjects = [...Map.groupBy(chosen, ({ name }) => name.split(',')[0]).values()];
  const shares = Map.groupBy(subjects, subject => subjects.indexOf(subject) % products);
  const ended = await Promise.allSettled([...shares.values()].map(share => work(share.flat())));
  const failure = ended.find(each => each.status === 'rejected');
  if (failure) throw new Error('The walk through the forms broke off', { cause: failure.reason });
}

interface Attempt {
  form: Form;
  writer: Writer;
  trial: Trial;
  /** Each time other numbers are typed. */
  time: number;
}

/** Notes whether something is as it should be, and what is wrong if it isn't. */
type Tell = (isTrue: boolean, wrong: string) => void;

async function write(tour: Tour, { form, writer, trial, time }: Attempt, tell: Tell): Promise<void> {
  const { control } = tour;
  const { language } = writer;
  const kind: Kind = KINDS[form.takes];
  const scale = kind.scale ?? 1;
  let texts: string[] = [];
  let values: number[] = [];
  const type = async (at: number) => {
    values = Array.from({ length: form.fields ?? 1 }, (_, place) => kind.of(at + 6 * place));
    texts = values.map(value => typed(value, kind, writer));
    for (const [place, text] of texts.entries()) {
      await control.waitFor(
        `(() => { const field = ${fieldsOf(form)}[${place}]; field?.select(); return !!field; })()`,
      );
      await control.press('Control+a');
      await control.type(text);
    }
    // Last, since a password is asked for anew once its server's port is another.
    if (form.open) await fillTexts(control, form);
  };
  if (form.beforehand) {
    // What was saved before is looked at once more.
    await delay(1000);
    await apply(tour, form, form.beforehand);
  }
  await tour.open(form.address);
  for (const step of form.open ?? []) await pressStep(control, step, language);
  await control.evaluate('walk.settled()');
  const known = numbersAt(await form.read(tour), form.at);
  const shown = await control.evaluate<string[]>(`${fieldsOf(form)}.map(({ value }) => value)`);
  for (const text of shown.slice(0, form.fields ?? 1)) {
    const number = readTypedNumber(text.replace('%', ''), language);
    const isKnown = number === null || known.some(each => isSame(each, number / scale));
    tell(isKnown || form.proposes === true, `it opens with "${text}", but ${known.join(' and ')} is stored`);
  }
  await type(time);
  if (trial === "a colleague's change" && form.colleague) await apply(tour, form, form.colleague);
  const before = numbersAt(await form.read(tour), form.at);
  await press(control, form, language, trial === 'a double click' ? 2 : 1);
  // Whoever is told that it failed tries again.
  if (await isUnsaved(control, form, language)) await press(control, form, language, 1);
  const isSaved = !(await isUnsaved(control, form, language));
  if (!isSaved) await control.press('Escape');

  const stored = await form.read(tour);
  const added = numbersAt(stored, form.at).filter(number => !before.some(each => isSame(each, number)));
  // What is divided changes in other parts, too.
  const isStored = values.every(value => added.filter(each => isSame(each, value / scale)).length === 1);
  tell(isStored, `"${texts.join('" and "')}" is stored as ${added.join(' and ') || 'nothing'}`);
  tell(isSaved, 'it is still unsaved');
  if (trial === "a colleague's change") {
    tell(JSON.stringify(stored).includes(`${MARK}`), 'what the colleague wrote is gone');
  }
}

const split = (call: string) => call.split(' ') as ['POST' | 'PUT', string];

async function apply(tour: Tour, form: Form, { call, body }: Write): Promise<void> {
  const stored = (await form.read(tour)) as Record<string, object | object[]>;
  await tour.ask(
    ...split(call),
    body(name => [stored[name]!].flat()[0]!),
  );
}

/** An engine adds amounts of days up. */
const isSame = (one: number, other: number) => Math.abs(one - other) < 1e-6;

/** The numbers of an answer that stand at a path with that part. */
function numbersAt(value: unknown, part: string, path = ''): number[] {
  if (typeof value === 'number') return `${path}.`.includes(`.${part}.`) ? [value] : [];
  if (Array.isArray(value)) return value.flatMap(each => numbersAt(each, part, path));
  if (typeof value !== 'object') return [];
  return Object.entries(value ?? {}).flatMap(([name, each]) => numbersAt(each, part, `${path}.${name}`));
}

function typed(value: number, { decimals, ungrouped }: Kind, { group, decimal }: Writer): string {
  const [whole = '', fraction] = value.toFixed(decimals).split('.');
  const grouped = ungrouped ? whole : whole.replaceAll(/\B(?=(\d{3})+$)/g, group);
  return grouped + (fraction ? decimal + fraction : '');
}

/** Visible elements of the form, as an expression of the page. */
const inForm = ({ inPage }: Form, selector: string) =>
  `[...document.querySelectorAll('${inPage ? 'main' : '[role="dialog"][data-state="open"]'} ${selector}')]
    .filter(each => each.checkVisibility())`;

const fieldsOf = (form: Form) => inForm(form, 'input[inputmode="decimal"]');

/** The button that saves, as long as it can be pressed. One that has the focus is switched off by its attribute alone. */
const saveOf = (form: Form, language: string) =>
  `${inForm(form, 'button:enabled:not([aria-disabled="true"])')}.find(each => ${
    form.save ? `each.textContent.trim() === ${JSON.stringify(textIn(language, form.save))}` : `each.type === 'submit'`
  })`;

/** A page may take a moment to see that nothing is left to save, and a press at once would count as a double click. */
async function isUnsaved(control: ControlClient, form: Form, language: string): Promise<boolean> {
  const canSave = () => control.evaluate<boolean>(`!!${saveOf(form, language)}`);
  if (!(await canSave())) return false;
  await delay(1000);
  return canSave();
}

async function pressStep(control: ControlClient, step: string, language: string): Promise<void> {
  const target: [selector: string, text?: string] = /^\w+:[\w.]+$/.test(step)
    ? ['button, [role="menuitem"], [role="option"]', textIn(language, step)]
    : [step];
  await control.click(...target).catch((cause: unknown) => {
    throw new Error(`there is no "${target.at(-1)}" to press`, { cause });
  });
}

/** Gives a dialog the names and addresses that it lacks. */
async function fillTexts(control: ControlClient, form: Form): Promise<void> {
  const lacking = `${inForm(form, 'input:enabled:not([inputmode], [role="combobox"])')}
    .find(({ type, value }) => /text|url|password/.test(type) && !value)`;
  for (;;) {
    const type = await control.evaluate(`(() => { const field = ${lacking}; field?.focus(); return field?.type; })()`);
    if (!type) return;
    await control.type(type === 'url' ? 'http://127.0.0.1:9' : '127.0.0.1');
  }
}

async function press(control: ControlClient, form: Form, language: string, clicks: number): Promise<void> {
  const { x, y } = await control.waitFor<{ x: number; y: number }>(`(() => {
    const { left, top, width, height } = ${saveOf(form, language)}?.getBoundingClientRect() ?? {};
    return width && { x: left + width / 2, y: top + height / 2 };
  })()`);
  for (let click = 1; click <= clicks; click++) {
    for (const type of ['mousePressed', 'mouseReleased']) {
      await control.cdp('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: click });
    }
  }
  await control.evaluate('walk.settled()');
}
