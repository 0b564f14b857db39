import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { EPSILON } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { useK8sGroupedTrend } from '#page/api/useK8sTrend.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { groupColors } from '../charts/groupColors.ts';
import { idleLabel } from '../groupKeys.ts';
import { OverviewCard } from '../OverviewCard.tsx';
import type { K8sTrendProps } from './K8sTrendProps.ts';
import { structureRows } from './shareGroups.ts';

const TOP_GROUPS = 5;

/** What a longer period's cost consists of: its largest groups. */
export function StructureCard(props: K8sTrendProps) {
  const { currency, groupBy, labelKey } = props;
  const { t } = useTranslation('k8s');
  const { colors } = useChartTheme();
  const { data, error } = useK8sGroupedTrend(props, props, groupBy, labelKey);
  const rows = useMemo(() => data && structureRows(data, groupBy, t), [data, groupBy, t]);
  const groupNames = {
    product: t('composition.groupBy.product'),
    namespace: t('composition.groupBy.namespace'),
    label: t('composition.groupBy.label'),
  };

  const list = () => {
    if (!rows) return error ? <FailureText className="text-caption">{error}</FailureText> : <LoadingRows />;
    if (!rows.length) return <p className="text-muted-foreground">{t('drill.empty')}</p>;
    const sum = rows.reduce((total, { value }) => total + value, 0);
    const shown = rows.slice(0, TOP_GROUPS);
    const names = shown.map(({ name }) => name);
    const fills = groupColors(names, idleLabel(t), colors);
    return (
      <ul className="flex flex-col gap-2">
        {shown.map(({ name, value }, index) => {
          const share = sum > EPSILON ? (value / sum) * 100 : 0;
          return (
            <li key={name} className="text-caption">
              <div className="flex items-baseline gap-2">
                <span className="min-w-0 flex-1 truncate" title={name}>
                  {name}
                </span>
                <MoneyAmount value={value} currency={currency} size="xs" />
                <span className="tnum w-12 text-right text-muted-foreground">{percentText(share)}</span>
              </div>
              <div className="mt-1 h-1 overflow-hidden rounded-full bg-foreground/10">
                <div
                  className="h-full rounded-full"
                  style={{ width: `${Math.min(Math.max(share, 2), 100)}%`, background: fills[index] }}
                />
              </div>
            </li>
          );
        })}
      </ul>
    );
  };
  return (
    <OverviewCard title={`${t('trend.structure')} · ${groupNames[groupBy]}`}>
      <div className="mt-2">{list()}</div>
    </OverviewCard>
  );
}

/** As high as the rows that will come. */
const LoadingRows = () =>
  Array.from({ length: TOP_GROUPS }, (_, row) => (
    <div key={row} className="mb-2 last:mb-0">
      <Skeleton className="h-4" />
      <Skeleton className="mt-1 h-1" />
    </div>
  ));
