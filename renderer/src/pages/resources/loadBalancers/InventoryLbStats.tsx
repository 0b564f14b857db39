/*
 * Shows the statistics strip for load balancers. Its describe callback uses the lbType
 * distribution twice: once as a dimension with translated labels, and once to pick out the counts
 * of single types for the figures. It returns no alerts.
 */
import { Boxes, Network, Scale } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { costItem } from '../statistics/costItem.ts';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';
import { lbTypeText } from './LbTypeBadge.tsx';

export function InventoryLbStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  return (
    <StatisticsStrip
      {...props}
      product="lb"
      describe={stats => {
        const { distribution } = stats;
        // The empty list lets the mapping and the counting below run without a distribution.
        const types = distribution?.['lbType'] ?? [];
        // Entries are matched by their raw code, before lbTypeText turns it into a label. With clb
        // at 5 and alb at 2, the clb figure shows 5 with the alb count of 2 beneath it, and nlb,
        // which has no entry, shows 0.
        const countOf = (code: string) => types.find(({ label }) => label === code)?.value ?? 0;
        // The type entries keep the code as fv next to the translated label, since the label
        // changes with the language.
        return {
          dims: [
            {
              key: 'lbType',
              label: t('lb.dim.lbType'),
              filterId: 'lbType',
              entries: types.map(({ label: code, value }) => ({ label: lbTypeText(code, t), value, fv: code })),
            },
            { key: 'region', label: t('lb.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('lb.dim.account'), filterId: 'account', entries: distribution?.['account'] },
            { key: 'status', label: t('lb.dim.status'), filterId: 'status', entries: distribution?.['status'] },
          ],
          items: [
            costItem(stats, { label: t('lb.stat.cost'), before: t('lb.stat.prevMonth') }),
            runningItem(stats, { icon: Boxes, label: t('lb.stat.count') }),
            {
              id: 'clb',
              icon: Scale,
              label: t('lb.type.clb'),
              value: countOf('clb'),
              sub: `${t('lb.type.alb')} ${countOf('alb')}`,
            },
            { id: 'nlb', icon: Network, label: t('lb.type.nlb'), value: countOf('nlb') },
          ],
        };
      }}
    />
  );
}
