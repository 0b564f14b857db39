/*
 * Checks that two windows of one person, working on the same record, don't undo each other's
 * changes. A table describes for each kind of record how to open its form, what the other window
 * changes meanwhile and what the first one then saves; one test body runs all rows. A last test
 * covers a month's allocation that changes under an open page. All tests share one team engine and
 * the two windows, so what one test stores is still there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { shiftMonth, today } from '#common/period.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { openRoute } from './support/steer.ts';
import { startTeam, type Team } from './support/team.ts';

let team: Team;
/** Two clients of one person. */
const windows: ControlClient[] = [];

beforeAll(async () => {
  team = await startTeam();
  // Two letters, two connections: the first window becomes "mine" in the tests, the second
  // "other".
  for (const _ of 'ab') windows.push((await team.connect()).control);
});
// Disposed of by hand, because a declaration with "await using" in the hook above would end the
// team before the first test.
afterAll(() => team[Symbol.asyncDispose]());

/**
 * An action that isn't tied to a window yet, so the table can be written before any window exists
 * and the same action can run in either.
 */
type Steps = (window: ControlClient) => Promise<void>;

const steps =
  (...all: Steps[]): Steps =>
  async window => {
    // Strictly one after the other, since later steps need the form or the list that earlier ones
    // opened.
    for (const step of all) await step(window);
  };
const click =
  (selector: string, text?: string): Steps =>
  window =>
    window.click(selector, text);
/**
 * Expects the field to have the focus already. Selecting all first makes the text replace the old
 * value instead of joining it.
 */
const retype =
  (text: string): Steps =>
  async window => {
    await window.press('Control+a');
    await window.type(text);
  };
/**
 * A click on a label puts the focus into its field, which is what the typing relies on.
 */
const fill = (label: string, text: string) => steps(click('label', label), retype(text));
/**
 * The box is found by the value it shows now, so the first argument must be the record's current
 * value or there is nothing to click.
 */
const choose = (now: string, next: string) => steps(click('[role="combobox"]', now), click('[role="option"]', next));

interface Change {
  does: Steps;
  /** What the record shows afterwards. */
  stores: RegExp;
}

interface Row {
  record: string;
  route: string;
  /** Where the engine tells of it. */
  path: string;
  /** Opens the form, in my window before anything is changed. */
  opens: Steps;
  /**
   * Runs in the other window from the freshly opened route, so it has to open the form itself.
   */
  theirs: Change;
  /**
   * Continues in the form that was opened before their change, and so doesn't open it again.
   */
  own: Change;
}

const save = click('button', 'Save');
const editTeam = steps(
  click('main [role="radio"]', 'Share to teams'),
  click('main button[title="Detail"]'),
  click('button', 'Edit team'),
);
/**
 * Places count from 1, as nth-child does.
 */
const cluster = (place: number) => click(`main tbody tr:nth-child(${place}) button`);

/**
 * Rows may meet the same record: the schedule and the data sources both belong to acc-ali-china.
 * Each pattern therefore looks only for its own change, not for the whole record.
 */
const rows: Row[] = [
  {
    record: 'an account',
    route: '/accounts/acc-aws-shop',
    path: '/prov/account/acc-aws-shop',
    opens: click('label', 'Account name'),
    theirs: { does: steps(fill('Account name', 'Web shop'), click('button', 'Update')), stores: /"name":"Web shop"/ },
    own: { does: steps(choose('Service', 'Region'), click('button', 'Update')), stores: /"defaultGroupBy":"region"/ },
  },
  {
    record: 'a schedule',
    route: '/accounts/acc-ali-china',
    path: '/prov/account/acc-ali-china',
    opens: click('[role="tab"]', 'Auto sync'),
    theirs: {
      does: steps(click('[role="tab"]', 'Auto sync'), click('[role="switch"]'), save),
      stores: /"cronSpec":{[^}]*"enabled":false/,
    },
    own: { does: steps(choose('6:00', '3:00'), save), stores: /"spec":"20 3 / },
  },
  {
    record: 'the list of data sources',
    route: '/accounts/acc-ali-china',
    path: '/prov/account/acc-ali-china',
    opens: steps(click('[role="tab"]', 'Kubernetes'), cluster(1)),
    theirs: {
      does: steps(
        click('[role="tab"]', 'Kubernetes'),
        cluster(4),
        fill('Prometheus query address', 'http://theirs.example'),
        save,
      ),
      stores: /theirs.example.*warehouse.larkfield|warehouse.larkfield.*theirs.example/,
    },
    own: { does: steps(fill('Prometheus query address', 'http://own.example'), save), stores: /own.example/ },
  },
  {
    record: 'a budget alert',
    route: '/budgets/budget-1',
    path: '/budgets/budget-1/alert-rules',
    opens: click('button', 'Edit Alert Rule'),
    theirs: { does: click('main li [role="switch"]'), stores: /"isEnabled":false/ },
    own: { does: steps(fill('Threshold Percentage', '95'), click('button', 'Update')), stores: /Percentage":95/ },
  },
  {
    record: 'a channel',
    route: '/notifications',
    path: '/notification/webhook',
    opens: click('main td span', 'Cloud costs'),
    theirs: {
      does: steps(click('main td span', 'Cloud costs'), fill('Name *', 'Cloud spending'), save),
      stores: /"Cloud spending"/,
    },
    own: { does: steps(fill('Signing secret', 'own secret'), save), stores: /own secret/ },
  },
  {
    record: 'a team',
    route: '/sharing',
    path: '/rbac/teams',
    opens: editTeam,
    theirs: {
      does: steps(editTeam, click('[aria-label="Team name"]'), retype('Controlling'), save),
      stores: /"Controlling"/,
    },
    own: {
      does: steps(click('[aria-label="Description (optional)"]'), retype('Closes the year'), save),
      stores: /"Closes the year"/,
    },
  },
];

test.each(rows)('$record keeps what each of two people has changed of it', async row => {
  const { route, path, opens, theirs, own } = row;
  const [mine, other] = windows as [ControlClient, ControlClient];
  // Reads the record from the engine instead of the page, as one JSON string that the patterns of
  // the table can search.
  const stored = async () => {
    const request = { method: 'GET', path: `/v1/qan${path}`, auth: true };
    return JSON.stringify(await mine.evaluate(`window.qan.api.request(${JSON.stringify(request)})`));
  };
  // Both windows load the record before either changes it, so my form starts from values that
  // their change then makes outdated.
  for (const window of [mine, other]) await openRoute(window, route, { language: 'en' });
  await opens(mine);
  await theirs.does(other);
  // My save must come second. Without this wait the two could arrive in either order, and nothing
  // would be proven about outdated forms.
  await expect.poll(stored).toMatch(theirs.stores);
  await own.does(mine);
  await expect.poll(stored).toMatch(own.stores);
  // The actual point: once my change is stored, theirs must still be there. A form that sent back
  // all its old values would fail here.
  expect(await stored()).toMatch(theirs.stores);
});

test('who divides one month never divides all, also when somebody has put its own split away', async () => {
  const [mine, other] = windows as [ControlClient, ControlClient];
  const month = shiftMonth(today(), -4).slice(0, 7);
  const route = `/allocation/domain/org-larkfield?account=${encodeURIComponent('acc-aws-shop::')}&month=${month}`;
  const split = (name: string) => click('button', name);
  // Waits until the button of that name is shown as pressed, which tells which split the window
  // believes the month to use.
  const uses = (window: ControlClient, name: string) =>
    window.waitFor(
      `[...document.querySelectorAll('[aria-pressed="true"]')].some(each => each.textContent === '${name}')`,
    );
  const bearer = () =>
    mine.waitFor<string>(`document.querySelector('tbody tr:first-child td:last-child')?.textContent`);

  await openRoute(other, route, { language: 'en' });
  await split('Its own split')(other);
  await uses(other, 'Its own split');
  // Opened only after the month has got its own split, so that my page knows this state and keeps
  // it while the other window goes back to the general one.
  await openRoute(mine, route, { language: 'en' });
  await uses(mine, 'Its own split');
  await split('General allocation')(other);
  await uses(other, 'General allocation');

  const before = await bearer();
  await click('tbody tr:first-child td:last-child button')(mine);
  await click('[data-popover-content] button', 'Logistics—')(mine);
  await mine.waitFor(`document.body.textContent.includes('Not saved: ${month} now uses a different allocation')`);
  await uses(mine, 'General allocation');
  // The refused edit must leave the row with its former cost centre, also on the page that tried
  // it.
  expect(await bearer()).toBe(before);
});
