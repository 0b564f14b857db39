/*
 * Follows one conversation from the panel beside a bill to the agent's own page. The fake vendor
 * answers slowly enough for the page to change in mid-answer, and the same session is then
 * stopped, continued and read back from storage. The last part checks how an answer with tables
 * and a chart is copied.
 */
import { expect, test } from 'vitest';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

/**
 * The words run from `word0` to `word149`, as in the answer to `tokens 150 40`.
 */
const WORDS = Array.from({ length: 150 }, (_, index) => `word${index}`).join(' ');

test('a conversation begun beside a bill goes on in mid-answer on the agent’s page, and stops there', async () => {
  const vendor = await startFakeVendor();
  await using product = await startProduct({ env: { TESVO_DEMO_MODEL: `${vendor.url}/v1` } });
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/bills/account/acc-aws-shop', { language: 'en' });
  const ask = async (question: string) => {
    await control.click('textarea');
    await control.type(question);
    await control.press('Enter');
  };
  // Looks at the last article, so an earlier message with the same text doesn't count.
  const shows = (text: string) =>
    control.waitFor(`[...document.querySelectorAll('article')].at(-1)?.textContent.includes(${JSON.stringify(text)})`);

  await control.click('button', 'Ombrel');
  // What the panel tells of the page comes with the page's data.
  await control.waitFor(`!!document.querySelector('li[title="Larkfield Shop"]')`);
  // Takes the focus out of the panel first; otherwise the shortcut would have nothing to prove.
  await control.evaluate('document.activeElement.blur()');
  await control.press('Shift+F6');
  expect(await control.evaluate('document.activeElement.tagName')).toBe('TEXTAREA');
  await ask('tokens 150 40');
  // With `word20` shown, most of the 150 words are still to come when the route changes below.
  await shows('word20 ');
  const question = vendor.questions().find(({ tools }) => tools.length)!;
  expect(question.turns.at(-1)!.text).toContain('- Scope: Larkfield Shop (acc-aws-shop)');

  const sessionId = await control.evaluate<string>('window.qan.agent.sessions.list().then(([{ id }]) => id)');
  await openRoute(control, `/agent?session=${sessionId}`);
  await shows('word149');
  // The whole run of words must be there, so a piece lost or doubled while changing pages would
  // fail here.
  expect(await control.evaluate("[...document.querySelectorAll('article')].at(-1).textContent")).toContain(WORDS);

  await ask('silence Half an answer');
  await shows('Half an answer');
  await control.click('button[aria-label="Stop and clear the queue"]');
  await ask('answer The next one');
  await shows('The next one');
  const stored = await control.evaluate<string[]>(
    `window.qan.agent.sessions.get('${sessionId}').then(messages => messages.map(({ content }) => content))`,
  );
  // `slice(2)` leaves out the first question and its answer. Comparing last lines ignores what
  // stands ahead of a prompt, such as the scope of the page. The stopped answer must be stored
  // with the part that had arrived.
  expect(stored.slice(2).map(text => text.split('\n').at(-1))).toEqual([
    'silence Half an answer',
    'Half an answer',
    'answer The next one',
    'The next one',
  ]);

  const table = '| Clinic | Nov | Dec |\n| - | - | - |\n| North | $5 | $6 |\n\n';
  const chart = '```mermaid\npie\n"South" : 7\n```';
  await control.click('textarea');
  // Inserted in one go, since the text has line breaks and the Enter key is what sends a question.
  await control.cdp('Input.insertText', { text: `answer ${table}And:\n\n${table}${chart}` });
  await control.press('Enter');
  await control.waitFor("!![...document.querySelectorAll('article')].at(-1)?.querySelector('svg')");
  // Selects from the first table to the end of the answer and reads selection and colour straight
  // after the copy event, in the same script, before the page can put its own colours back.
  const { selected, colour } = await control.evaluate<{ selected: string; colour: string }>(`(() => {
    document.activeElement.blur();
    const answer = [...document.querySelectorAll('article')].at(-1);
    getSelection().setBaseAndExtent(answer.querySelector('table'), 0, answer, answer.childNodes.length);
    document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData: new DataTransfer(), bubbles: true }));
    const { color: colour } = getComputedStyle(answer);
    return { selected: getSelection().toString(), colour };
  })()`);
  // The browser copies what is selected by then, in the colours that it has by then: light text is lost on a mail's white.
  expect(colour).toBe('rgb(24, 24, 27)');
  // The chart's `South` and 7 are missing on purpose: text drawn in the picture isn't copied. Runs
  // of white space count as one space.
  expect(selected.match(/\S+/g)!.join(' ')).toBe('Clinic Nov Dec North $5 $6 And: Clinic Nov Dec North $5 $6');
  await vendor.stop();
});
