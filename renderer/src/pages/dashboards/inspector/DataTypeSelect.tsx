/*
 * A controlled picker for the kind of data: the value comes from the parent, and a choice is only
 * reported back. One table of labels and descriptions feeds both the closed trigger and the open
 * list.
 */
import { useTranslation } from 'react-i18next';
import { SelectContent, SelectItem, SelectRoot, SelectTrigger, SelectValue } from '#page/components/Select.tsx';
import type { PanelDataKind } from '../panelDataSource.ts';

interface DataTypeSelectProps {
  value: PanelDataKind;
  onChange: (type: PanelDataKind) => void;
}

/** The kind of data, with a line that explains each. */
export function DataTypeSelect({ value, onChange }: DataTypeSelectProps) {
  const { t } = useTranslation('bills');
  // Built within the component so that the texts follow the language. The entries appear in the
  // list in this order, and a kind that is missing here can't be chosen.
  const kinds: Partial<Record<PanelDataKind, [label: string, description: string]>> = {
    vIzoze: [t('dashboard.dataTypeLabel.vIzoze'), t('dashboard.dataSourceDesc.vIzoze')],
    pBills: [t('dashboard.dataTypeLabel.pBills'), t('dashboard.dataSourceDesc.pBills')],
    dBills: [t('dashboard.dataTypeLabel.dBills'), t('dashboard.dataSourceDesc.dBills')],
    chargeItemBills: [t('dashboard.dataTypeLabel.chargeItemBills'), t('dashboard.dataSourceDesc.chargeItemBills')],
    chargeItemUsage: [t('dashboard.dataTypeLabel.chargeItemUsage'), t('dashboard.dataSourceDesc.chargeItemUsage')],
    chargeItemUsageGroup: [
      t('dashboard.dataTypeLabel.chargeItemUsageGroup'),
      t('dashboard.dataSourceDesc.chargeItemUsageGroup'),
    ],
  };
  // The trigger shows the label alone, without the description. For a stored kind that isn't in
  // the table the label is undefined instead of an error. The select reports plain strings; the
  // cast holds because the items' values are the table's own keys.
  return (
    <SelectRoot value={value} onValueChange={type => onChange(type as PanelDataKind)}>
      <SelectTrigger aria-label={t('dashboard.dataType')}>
        <SelectValue>{kinds[value]?.[0]}</SelectValue>
      </SelectTrigger>
      <SelectContent className="max-h-[min(320px,var(--radix-select-content-available-height))]">
        {Object.entries(kinds).map(([type, [label, description]]) => (
          <SelectItem key={type} value={type}>
            <span className="block">{label}</span>
            <span className="block text-caption text-muted-foreground">{description}</span>
          </SelectItem>
        ))}
      </SelectContent>
    </SelectRoot>
  );
}
