import type { TFunction } from 'i18next';
import type { Metric, ResourceBillSummary } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { nameText } from '#page/billParts/cards/nameText.ts';
import type { TopListRow } from './TopListCard.tsx';

interface ResourceRowsOptions {
  /** Of which the details tell. */
  metric: Metric;
  /** For rows that don't name theirs. */
  accountType: string | undefined;
  currency: string;
  /** The amounts of the period before are known. */
  compared: boolean;
  t: TFunction<'bills'>;
}

/** Resources as rows of a list. */
export function resourceRows(
  summaries: readonly ResourceBillSummary[],
  { metric, accountType, currency: ownCurrency, compared, t }: ResourceRowsOptions,
): TopListRow[] {
  return summaries.map(summary => {
    const { mrn, resourceId, alias, serviceCode, billingObjectKind, payment, invoice } = summary;
    const currency = summary.currency || ownCurrency;
    const id = resourceId || mrn;
    const service = summary.serviceName || serviceCode;
    const region = summary.regionName || summary.location || summary.regionCode;
    const shown = summary[metric];
    const isGrouping = billingObjectKind && billingObjectKind !== 'resource';
    const details: [label: string, value: string | undefined | false][] = [
      [isGrouping ? 'subscriptionCalendar.billingObjectId' : 'detail.resourceId', id],
      ['subscriptionCalendar.sourceResourceIds', summary.sourceResourceIds?.join(' · ')],
      ['group.service', service],
      ['group.region', region],
      ['detail.resourceType', summary.resourceTypeName || summary.resourceTypeCode],
      ['billOverview.col.curr', formatCurrency(shown?.curr?.total ?? 0, currency)],
      ['billOverview.col.prev', compared && formatCurrency(shown?.prev?.total ?? 0, currency)],
    ];
    return {
      key: mrn || `${serviceCode}|${resourceId || alias}`,
      name: alias?.trim() || id,
      metaTags: [
        billingObjectKind && (nameText('subscriptionCalendar.objectKinds', billingObjectKind) ?? billingObjectKind),
        service,
        region,
      ].filter(tag => !!tag) as string[],
      curr: payment?.curr?.total ?? 0,
      invoice: invoice?.curr?.total,
      currency,
      leading: <ProviderLogo type={summary.accountType || accountType} size="xs" />,
      details: details.flatMap(([label, value]): [string, string][] => (value ? [[t(label), value]] : [])),
    };
  });
}
