import type { AnomalyDay, Metric } from '#common/billRecords.ts';
import { tellingMetric } from '#common/tellingMetric.ts';
import type { ChargeType } from '../bills/judge.ts';
import { moneyText, unallocatedText, withoutCodes } from './billMessage.ts';
import type { Message } from './sendToChannel.ts';
import { wordsOf } from './words.ts';

export type Judged = Pick<AnomalyDay, 'timestamp' | 'currency' | 'noData' | 'payment' | 'invoice' | 'anomaly'>;

const chargeTypes: ChargeType[] = ['onDemand', 'subscription'];

export const hasAnomaly = (days: readonly Judged[], billType: Metric): boolean =>
  days.some(day => {
    const { onDemand, subscription } = day.anomaly[tellingMetric([day], billType)];
    return [onDemand, subscription].some(({ range }) => range.isAnomaly);
  });

/** The flagged days of something, as a text that a chat and a mailbox can show. `unallocated`: what nobody has judged. */
export function anomalyMessage(
  name: string,
  days: readonly Judged[],
  billType: Metric,
  language: string,
  unallocated = 0,
): Message {
  const texts = wordsOf(language);
  const unusual = days.filter(day => hasAnomaly([day], billType));
  const metric = tellingMetric(unusual.length > 0 ? unusual : days, billType);
  const lines = unusual.flatMap(day => {
    const { timestamp, currency, anomaly } = day;
    const own = tellingMetric([day], billType);
    const note = own === metric ? '' : ` (${texts.invoiced})`;
    return chargeTypes.flatMap(chargeType => {
      const { isAnomaly, curr, prev } = anomaly[own][chargeType].range;
      const money = (amount: number) => moneyText(amount, currency, language);
      return isAnomaly ? [`- ${timestamp} ${texts[chargeType]}: ${money(prev)} → ${money(curr)}${note}`] : [];
    });
  });
  const known = days.filter(({ noData }) => !noData);
  const judged = known.length > 0 ? known : days;
  // Who only hears that all is well must know of what time.
  const span = [...new Set([judged[0]?.timestamp, judged.at(-1)?.timestamp])].join(' – ');
  // On a phone the title may be all that is read.
  const nothing = known.length > 0 ? texts.noAnomalies : texts.noBills;
  // Credits may have paid for them: other messages tell what is payable.
  const found = metric === 'invoice' ? texts.invoicedAnomalies : texts.anomalies;
  const title = unusual.length > 0 ? found : nothing;
  const left = unallocatedText({ unallocated, currency: days[0]?.currency ?? '' }, language);
  const well = [span, ...left.map(text => `${texts.missing}: ${text}`)].join('\n');
  return { title: `${title}: ${withoutCodes(name, language)}`, text: lines.join('\n') || well };
}

/** That nobody can tell what is unusual, since bills are missing. */
export function missingMessage(title: string, accounts: readonly string[], language: string): Message {
  const { anomalies, billsMissing, missing } = wordsOf(language);
  return {
    title: `${[anomalies, title].filter(Boolean).join(' · ')}: ${billsMissing}`,
    text: `- ${missing}: ${accounts.join(', ')}`,
  };
}
