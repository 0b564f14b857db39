import { useTranslation } from 'react-i18next';
import { CurrencySelector } from '#page/components/CurrencySelector.tsx';
import { useSettings } from '../context/SettingsContext.tsx';

export function CurrencySection() {
  const { t } = useTranslation('settings');
  const { currency, setCurrency } = useSettings();
  return (
    <>
      <p className="mb-4 text-muted-foreground">{t('currency.description')}</p>
      <CurrencySelector className="w-52" source="local" currency={currency} onChange={setCurrency} />
    </>
  );
}
