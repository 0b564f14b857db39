/*
 * Turns the anomaly results of several days into one plain-text message, with a line for each day
 * and charge type whose range check is flagged for the requested metric. Amounts are written in
 * the currency of their own day.
 */
import type { AnomalyResult, Metric } from '#common/billRecords.ts';
import type { ChargeType } from '../bills/judge.ts';
import { moneyText } from './billMessage.ts';
import type { Message } from './sendToChannel.ts';

type Judged = { timestamp: string; currency: string; anomaly: AnomalyResult };

const chargeTypes: Record<ChargeType, string> = { onDemand: 'On-demand', subscription: 'Subscription' };

/** The flagged days of something, as a text that a chat and a mailbox can show. */
export function anomalyMessage(name: string, days: readonly Judged[], billType: Metric): Message {
  const lines = days.flatMap(({ timestamp, currency, anomaly }) =>
    (Object.keys(chargeTypes) as ChargeType[]).flatMap(chargeType => {
      const { isAnomaly, curr, prev } = anomaly[billType][chargeType].range;
      const money = (amount: number) => moneyText(amount, currency);
      // flatMap drops the empty array, so an unflagged charge type leaves no blank line behind.
      return isAnomaly ? [`- ${timestamp} ${chargeTypes[chargeType]}: ${money(prev)} → ${money(curr)}`] : [];
    }),
  );
  return { title: `Cost anomalies: ${name}`, text: lines.join('\n') || 'No anomalies' };
}
