import { useTranslation } from 'react-i18next';
import { CurrencySelector } from '#page/components/CurrencySelector.tsx';
import { Field } from '#page/components/Field.tsx';
import { MonthPicker } from '#page/components/MonthPicker.tsx';

interface PeriodAndCurrencyProps {
  month: string;
  onMonthChange: (month: string) => void;
  currency: string;
  onCurrencyChange: (currency: string) => void;
  /** Shown while no currency is chosen. */
  fallback: string;
}

/** What every download asks for. */
export function PeriodAndCurrency(props: PeriodAndCurrencyProps) {
  const { t } = useTranslation('bills');
  return (
    <>
      <Field label={t('download.month')}>
        {() => <MonthPicker ariaLabel={t('download.month')} value={props.month} onChange={props.onMonthChange} />}
      </Field>
      <Field label={t('download.currency')}>
        {() => (
          <CurrencySelector currency={props.currency} onChange={props.onCurrencyChange} fallback={props.fallback} />
        )}
      </Field>
    </>
  );
}
