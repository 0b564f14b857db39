import { expect, test } from 'vitest';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { buildBillGroups } from './billGroups.ts';
import { k8sRow, k8sTexts } from './k8sFixtures.ts';

const rows: K8sBill[] = [
  k8sRow({ namespace: 'shop', labels: { app: 'web' }, resourceId: 'i-1', payment: 5 }),
  k8sRow({ namespace: 'shop', labels: { app: 'web' }, resourceId: 'i-1', payment: 6 }),
  k8sRow({ namespace: 'shop', product: 'gpu', resourceId: '', nodeInstanceId: 'n-1', payment: 1 }),
  k8sRow({ namespace: '', labels: { app: '' }, payment: 2 }),
  k8sRow({ namespace: '__shared__', product: '', payment: 4 }),
  k8sRow({ namespace: '', isIdle: true, labels: { app: 'web' }, payment: 3 }),
];

test.each<{ groupBy: K8sGroupBy; labelKey?: string; groups: string[] }>([
  { groupBy: 'namespace', groups: ['shop 12 of 2', 'Shared 4 of 1', 'Spare 3 of 1', '— 2 of 1'] },
  { groupBy: 'product', groups: ['Server (ecs) 16 of 3', '— 4 of 1', 'gpu (gpu) 1 of 1'] },
  { groupBy: 'label', labelKey: 'app', groups: ['web 11 of 1', 'No label 7 of 3', 'Spare 3 of 1'] },
  { groupBy: 'label', labelKey: '', groups: ['No label 18 of 4', 'Spare 3 of 1'] },
])('by $groupBy $labelKey', ({ groupBy, labelKey = '', groups }) => {
  const found = buildBillGroups(rows, groupBy, labelKey, k8sTexts);
  expect(
    found.map(({ label, code, paymentCurr, count }) => `${label}${code && ` (${code})`} ${paymentCurr} of ${count}`),
  ).toEqual(groups);
});
