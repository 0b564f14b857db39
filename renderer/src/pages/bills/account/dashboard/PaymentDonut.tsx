import { useTranslation } from 'react-i18next';
import { buildSlices } from '#page/components/charts/buildSlices.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { LegendList } from '#page/components/charts/LegendList.tsx';
import { RingChart } from '#page/components/charts/RingChart.tsx';
import type { BillSeries } from '#page/billParts/charts/serviceSeries.ts';

interface PaymentDonutProps {
  data: BillSeries['pieData'];
  currency: string;
}

/** How a service's cost splits into charge items. */
export function PaymentDonut({ data, currency }: PaymentDonutProps) {
  const { t } = useTranslation('bills');
  const { colors } = useChartTheme();
  const total = data.reduce((sum, { value }) => sum + value, 0);
  const slices = buildSlices(data, t('charts.others')).map(({ name, value }, index) => ({
    name,
    value,
    fill: colors[index % colors.length]!,
  }));
  return (
    <div className="@container h-full">
      <div className="grid h-full grid-rows-[minmax(170px,1fr)_minmax(0,auto)] gap-3 @min-[480px]:grid-cols-[minmax(200px,1fr)_fit-content(60%)] @min-[480px]:grid-rows-1">
        <RingChart
          rings={[{ slices, inner: 60, outer: 82, gap: 2, cornerRadius: 4, outline: 2 }]}
          caption={t('charts.total')}
          total={total}
          currency={currency}
        />
        <div className="min-h-0 overflow-y-auto pr-1 @min-[480px]:max-h-full @min-[480px]:self-center">
          <LegendList
            items={slices.map(({ name, value, fill }, index) => ({ key: `${index}`, name, value, color: fill }))}
            currency={currency}
          />
        </div>
      </div>
    </div>
  );
}
