import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Select } from '#page/components/Select.tsx';
import { MAIN_COLORS } from '../chart/chartColors.ts';
import { FormField } from './formParts.tsx';

const BILL_TYPES = [
  { value: 'invoice', name: 'anomaly.billInvoice' },
  { value: 'payment', name: 'anomaly.billPayment' },
] as const;

interface BillTypeFieldProps {
  value: Metric;
  onChange: (billType: Metric) => void;
}

/** On which bill anomalies are judged. */
export function BillTypeField({ value, onChange }: BillTypeFieldProps) {
  const { t } = useTranslation('bills');
  return (
    <FormField label={t('anomaly.billType')} required>
      <Select
        ariaLabel={t('anomaly.billType')}
        value={value}
        onChange={onChange}
        options={BILL_TYPES.map(({ value: billType, name }) => ({
          value: billType,
          label: (
            <span className="flex items-center gap-2">
              <span aria-hidden className="h-4 w-[3px] rounded-full" style={{ background: MAIN_COLORS[billType] }} />
              {t(name)}
            </span>
          ),
        }))}
      />
    </FormField>
  );
}
