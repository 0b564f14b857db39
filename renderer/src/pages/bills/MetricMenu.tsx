import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '#page/components/DropdownMenu.tsx';
import { type MetricChoice, METRICS } from '#page/billParts/controls/BillMetricSwitch.tsx';

/** The payment / invoice choice, as an entry of a menu. */
export function MetricMenu({ value, onChange }: MetricChoice) {
  const { t } = useTranslation('bills');
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>{METRICS.map(metric => t(`charts.${metric}`)).join(' / ')}</DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        <DropdownMenuRadioGroup value={value} onValueChange={next => onChange(next as Metric)}>
          {METRICS.map(metric => (
            <DropdownMenuRadioItem key={metric} value={metric}>
              {t(`charts.${metric}`)}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
