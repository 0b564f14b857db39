/*
 * Drives the page for virtual tags with clicks and keys, and checks the outcome through the API
 * rather than by the page's own lists. The first test takes one tag key through its whole life,
 * and each step builds on the name and values that the step before it left. The second assigns a
 * value to part of an account and compares the account's bill before and after the change is
 * applied.
 */
import { expect, test } from 'vitest';
import { shiftMonth, today } from '#common/period.ts';
import { startProduct } from './support/product.ts';
import { askEngine, enterLocalWorkspace, openRoute } from './support/steer.ts';

test('a virtual tag is made with the value still being typed, renamed and deleted again', async () => {
  await using product = await startProduct();
  const { control } = product;
  type Tag = { key: string; values: { value: string }[] };
  const list = `window.qan.api.request({ method: 'GET', path: '/v1/qan/vt', auth: true })`;
  // Answers undefined when no key has that name, but an empty list when the key is there without
  // values. The last check of this test depends on that difference.
  const values = async (name: string) => {
    const tags = await control.evaluate<Tag[]>(`${list}.then(answer => answer.data.data.list)`);
    return tags.find(({ key }) => key === name)?.values.map(({ value }) => value);
  };
  await enterLocalWorkspace(control);
  await openRoute(control, '/vtags', { language: 'en' });

  await control.click('aside button[title="Create tag key"]');
  await control.click('label', 'Tag key');
  await control.type('Team');
  await control.click('label', 'Initial values (optional)');
  await control.type('prod');
  // Nothing confirms "prod" before this click, so the text still in the field must become a value
  // by itself.
  await control.click('[role="dialog"] button', 'Create');
  // A click doesn't wait for the request that it causes, so the list is asked again until it shows
  // the change.
  await expect.poll(() => values('Team')).toEqual(['prod']);

  await control.click('aside button[title="Team"]');
  await control.click('button[title="Rename Team"]');
  // Moves the caret behind the old name, so that the "s" makes "Team" into "Teams".
  await control.press('End');
  await control.type('s');
  await control.click('[role="dialog"] button', 'Rename');
  await expect.poll(() => values('Teams')).toEqual(['prod']);

  await control.click('aside button[title="Collapse keys"]');
  await control.click('aside button[title="Teams"]');
  await control.click('aside button[title="Expand keys"]');
  await control.click('aside nav > div:has(button[title="Teams"]) button', 'Add value');
  await control.type('test');
  await control.press('Enter');
  // Once the new value is the current entry it has been saved, so the next line can read the list
  // once, without polling.
  await control.waitFor(`!!document.querySelector('aside button[title="test"][aria-current]')`);
  expect(await values('Teams')).toEqual(['prod', 'test']);

  await control.click('aside button[title="prod"]');
  await control.click('button[title="Delete prod"]');
  // The dialog must have found out that the value is unused before the deletion is confirmed.
  await control.waitFor(`document.querySelector('[role="dialog"]')?.textContent.includes('No account uses it yet')`);
  await control.click('[role="dialog"] button', 'Delete value');
  await expect.poll(() => values('Teams')).toEqual(['test']);

  await control.click('aside button[title="Teams"]');
  await control.click('button[title="Delete Teams"]');
  await control.click('[role="dialog"] button', 'Delete tag key');
  await expect.poll(() => values('Teams')).toBeUndefined();
});

test('a value that is given to part of an account reaches its bill', async () => {
  await using product = await startProduct();
  const { control } = product;
  type Bill = { groups: { groupKey: { key: string } }[] };
  // The month before this one, cut to year and month: a day in 2031-03 gives "2031-02". Start and
  // end are the same, so the answer covers one month.
  const month = shiftMonth(today(), -1).slice(0, 7);
  const body = {
    granularity: 'monthly',
    groupBy: 'vtag::Product',
    timePeriod: { start: month, end: month },
    includes: { dimensions: [] },
    toCurrency: '',
  };
  const path = '/v1/qan/prov/account/acc-aws-shop/bills';
  const groups = async () => {
    const answer = await askEngine<{ dataPlane: { bills: Bill[] } }>(control, {
      method: 'POST',
      path,
      auth: true,
      body,
    });
    // With a single month asked for, the first bill is the one to look at; its groups are the
    // values of the tag "Product".
    return answer.dataPlane.bills[0]!.groups.map(({ groupKey }) => groupKey.key);
  };
  await enterLocalWorkspace(control);
  await openRoute(control, '/vtags?view=account&account=acc-aws-shop', { language: 'en' });
  await control.click('td button', 'Unassigned');
  await control.click('[data-popover-content] button', 'Wholesale');
  await control.waitFor(`document.body.textContent.includes('Applying to bills')`);
  // This has to be read while the change is still being applied: it proves that "Wholesale" wasn't
  // on the bill already, without which the last check would prove nothing.
  expect(await groups()).not.toContain('Wholesale');
  await control.waitFor(`document.body.textContent.includes('Saved 1 changes; bills updated')`);
  expect(await groups()).toContain('Wholesale');
});
