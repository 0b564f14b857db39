import { useTranslation } from 'react-i18next';
import { Select } from '#page/components/Select.tsx';
import { breakdownLabel } from './breakdownLabel.ts';
import { PickerField } from '#page/components/PickerField.tsx';
import { usePanelSource } from './usePanelSource.ts';

/** How bills of several accounts are divided. */
export function BreakdownSelect({ options }: { options: readonly string[] }) {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  return (
    <PickerField label={t('dashboard.breakdown')}>
      <Select
        ariaLabel={t('dashboard.breakdown')}
        value={source.groupBy || 'total'}
        options={options.map(value => ({ value, label: breakdownLabel(t, value) }))}
        onChange={groupBy => change({ groupBy })}
      />
    </PickerField>
  );
}
