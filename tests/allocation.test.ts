/*
 * Drives the running product through its pages to check two edits of a cost allocation. The first
 * test opens a bill and an allocation as two tabs, gives one row to another cost centre in the
 * second tab and reads the bill again in the first. Its expected figures come from what the page
 * showed before the edit, so the bill has to be read first. The second test splits a row by a
 * typed percentage in the German interface.
 */
import { expect, test } from 'vitest';
import { shiftMonth, today } from '#common/period.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

test('what is given to another cost centre moves in the open bill of its organisation, to the cent', async () => {
  await using product = await startProduct();
  const { control } = product;
  const bill = 'section[aria-label="By Cost center"]';
  /** What each cost centre bears, in cents. */
  const units = () =>
    control.evaluate<Record<string, number>>(
      `Object.fromEntries([...document.querySelectorAll('${bill} li')].map(row => [row.children[1].title,
        Math.round(100 * row.querySelector('[aria-label]').ariaLabel.replace(/[^\\d.]/g, ''))]))`,
    );
  /** Both tabs keep their page. */
  const shownRow = `[...document.querySelectorAll('tbody tr')].find(row => row.checkVisibility())`;
  await enterLocalWorkspace(control);
  const lastMonth = shiftMonth(today(), -1).slice(0, 7);
  const account = encodeURIComponent('acc-aws-shop::');
  await openRoute(
    control,
    [
      `/bills/domain/org-larkfield?tab=explorer&currency=USD&month=${lastMonth}`,
      `/allocation/domain/org-larkfield?account=${account}`,
    ],
    { language: 'en' },
  );
  await control.waitFor(`!!document.querySelector('${bill} li')`);
  const before = await units();
  const payment = await control.waitFor<string>(
    `[...document.querySelectorAll('tbody tr')].find(row => row.textContent.includes('Amazon CloudFront'))?.lastChild.textContent`,
  );
  // "$1,234.56" becomes 123456: the group leaves out the dollar sign, the commas go, and rounding
  // removes what binary fractions add to the product.
  const moved = Math.round(100 * Number(/\$([\d,]+\.\d\d)/.exec(payment)![1]!.replaceAll(',', '')));

  await control.click('[data-tab-id]:nth-child(2) button');
  await control.waitFor(`${shownRow}?.textContent.includes('Amazon CloudFront')`);
  await control.click('tbody tr:first-child td:last-child button');
  await control.click('[data-popover-content] button', 'Logistics—');
  await control.waitFor(`${shownRow}?.lastChild.textContent.startsWith('Logistics')`);
  await control.click('[data-tab-id]:nth-child(1) button');
  // Polled because the bill in the first tab may catch up only after the switch. Spreading the
  // earlier figures also demands that no third cost centre changes.
  await expect
    .poll(units)
    .toEqual({ ...before, Commerce: before.Commerce! - moved, Logistics: before.Logistics! + moved });
});

test('a row is split by typed parts, also where the words of the buttons are long', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/allocation/domain/org-larkfield?account=acc-aws-shop%3A%3A', { language: 'de' });
  await control.click('tbody td:first-child button');
  await control.click('button', 'Zuordnen zu…');
  await control.click('[data-popover-content] input');
  await control.press('Control+a');
  // The decimal comma belongs to the German interface. Selecting everything first makes the typed
  // number replace what the field held.
  await control.type('62,5');
  await control.click('[data-popover-content] button', 'Fertig');
  await control.waitFor(`document.querySelector('tbody td:last-child').textContent === 'Commerce+1'`);
});
