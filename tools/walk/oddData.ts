import { monthBefore } from '#common/period.ts';
import type { Tour } from './tour.ts';

const ruleset = 'domain/org-larkfield/ruleset/rules-org-larkfield';
const general = { rbacAccessId: '', month: '' };

/** Makes of the sample company's ordinary months some that no rule thinks of. */
export async function addOddData({ ask }: Tour, today: string): Promise<void> {
  const last = monthBefore(today.slice(0, 7));
  // Credits pay all of one account's last month, and more than all of another's.
  await payWithCredits('acc-cloudflare-edge', 0);
  await payWithCredits('acc-baishan-films', -20);

  // An account that bills by the month has a part in the organisation.
  const colocation = { ...general, accountId: 'acc-manual-colo' };
  await ask('POST', `${ruleset}/account/bind`, { ...colocation, bind: true, mode: 'dim', key: '' });
  await shareAll(colocation, 'unit-logistics');

  // An earlier month is locked. Since then an account is divided by something else, and a cost centre was renamed.
  const data = { ...general, accountId: 'acc-gcp-data' };
  await ask('POST', `${ruleset}/account/mode`, { ...data, mode: 'dim', key: '' });
  await shareAll(data, 'unit-data');
  await ask('POST', 'domain/org-larkfield/unit', { id: 'unit-web', name: 'Online shop', desc: '' });

  // A value that is called like what has none.
  const tags = await ask<{ list: { key: string; keyId: string; values: { id: string }[] }[] }>('GET', 'vt');
  const product = tags.list.find(({ key }) => key === 'Product')!;
  await ask('POST', `vt/key/${product.keyId}/value/${product.values[0]!.id}`, { desc: 'Unassigned' });

  async function payWithCredits(accountId: string, payment: number) {
    const month = { groupBy: 'service', includes: { dimensions: [] } };
    const path = `prov/account/${accountId}/bill/override`;
    const answer = await ask<{ override: { groups: { origin: { groupKey: { key: string } } }[] } }>(
      'POST',
      `${path}/list`,
      {
        ...month,
        month: last,
      },
    );
    const overrides = answer.override.groups.map(({ origin }) => ({
      groupKey: origin.groupKey.key,
      payment,
      includes: month.includes,
      disabled: false,
    }));
    await ask('POST', path, { timestamp: last, groupBy: month.groupBy, overrides });
  }

  async function shareAll(account: object, unitId: string) {
    const filter = { search: '', unitId: '', includes: { dimensions: [] } };
    await ask('POST', `${ruleset}/combos/set`, { ...account, all: true, filter, units: [{ unitId, coverage: 1 }] });
  }
}
