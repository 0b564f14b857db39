// Who hears of anomalies, what was sent, and how one group is judged.
import { defaultParams } from '#common/defaultParams.ts';
import { accountScope } from '../bills/anomalyParams.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import { addRecord } from '../records.ts';
import { randomFrom } from './random.ts';

const shop = {
  scope: 'acc-aws-shop',
  groupBy: 'service',
  billType: 'payment',
  toCurrency: 'USD',
  checkAllGroups: true,
  includes: { dimensions: [] },
} as const;

export async function addSampleAlerts(queries: Queries, today: string): Promise<void> {
  const costs = {
    ...shop,
    includes: { dimensions: [] },
    title: 'Web shop · anomaly alerts',
    webhookId: 'channel-costs',
  };
  const china = {
    ...costs,
    title: '',
    webhookId: 'channel-china',
    billType: 'invoice',
    checkAllGroups: false,
  } as const;
  const { id: subscriptionId } = await addRecord(queries, 'alertSubscription', costs, { id: 'alert-shop' });
  await addRecord(queries, 'alertSubscription', china, { id: 'alert-shop-china' });

  const random = randomFrom(subscriptionId);
  const groups = ['', 'Amazon CloudWatch', 'Amazon VPC'];
  for (let count = 25; count > 0; count--) {
    const day = addDays(today, -3 * count);
    const groupKey = groups[Math.floor(random() * groups.length)]!;
    const event = { subscriptionId, month: day.slice(0, 7), groupKey, success: count !== 4 };
    // One after the other: records keep the order in which they were made.
    await addRecord(queries, 'alertEvent', event, { createdAt: `${day}T06:31:00Z` });
  }

  // A test environment that suddenly costs less is a test environment that stands still.
  await addRecord(queries, 'anomalyParams', {
    ...accountScope('acc-aws-staging', 'service', undefined),
    group: 'Amazon EC2',
    chargeType: 'onDemand',
    params: { ...defaultParams.onDemand, allowDecrease: true },
  });
}
