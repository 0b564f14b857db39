/*
 * Adds a provider through the settings dialog, first with a key that the fake vendor refuses and
 * then with one that it takes. The dialog stays open after the refusal, so the second attempt
 * changes the key alone. A question on the agent's page then shows that the new provider is in
 * use.
 */
import { expect, test } from 'vitest';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

test('a vendor is added in the settings, proves itself, and answers the next question', async () => {
  const vendor = await startFakeVendor();
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/agent-settings', { language: 'en' });
  // Selects the field's content before typing, so a value already there is replaced.
  const fill = async (label: string, text: string) => {
    await control.click('[role=dialog] label', label);
    await control.press('Control+a');
    await control.type(text);
  };
  await control.click('button', 'Add a model provider');
  await control.click('[role=dialog] button span', 'Custom (OpenAI-compatible)');
  await fill('Name', 'Own gateway');
  await fill('Base URL', `${vendor.url}/v1`);
  // The name is typed without another click, so this button has to leave the focus in the new
  // model's field.
  await control.click('[role=dialog] button', 'Add model');
  await control.type('demo-model');
  await control.press('Enter');
  await fill('API key', 'sk-wrong');
  await control.press('Enter');
  await control.waitFor(
    "document.querySelector('[role=dialog] [role=alert]')?.textContent.includes('API key is invalid')",
  );
  // A provider whose key was refused must not be saved.
  expect(await control.evaluate('window.qan.agent.providers.list().then(({ configured }) => configured)')).toEqual([]);

  // The refused key still has the focus.
  await control.press('Control+a');
  await control.type('sk-right');
  await control.press('Enter');
  // Nothing else works yet, so it is what new chats take.
  await control.waitFor(`document.querySelector('tr:has([title="Own gateway"])').textContent.includes('In use')`);
  await openRoute(control, '/agent', { language: 'en' });
  await control.click('textarea');
  await control.type('answer From my own gateway');
  await control.press('Enter');
  await control.waitFor("document.querySelector('article')?.textContent.includes('From my own gateway')");
  // The last request carries the corrected key, so the refused one isn't used again.
  expect(vendor.requests.at(-1)?.headers.authorization).toBe('Bearer sk-right');
  await vendor.stop();
});
