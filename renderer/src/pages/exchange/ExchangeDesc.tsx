import { useTranslation } from 'react-i18next';
import { getCurrencySymbol } from '#common/money.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';

/** The currency that every rate is measured against. */
export function ExchangeDesc({ baseCode }: { baseCode: string }) {
  const { t } = useTranslation('pages');
  const code = baseCode.toUpperCase() || 'USD';
  return (
    <section className="flex flex-col rounded-card border border-border bg-card p-4">
      <h2 className="text-title font-semibold">{t('exchange.baseUnit')}</h2>
      <div className="tnum mt-2 mb-4 flex items-center gap-2.5">
        <CurrencyFlag currency={code} />
        <span>
          <span className="text-[26px] leading-tight text-muted-foreground">{getCurrencySymbol(code)}</span>
          <span className="text-[26px] leading-tight font-semibold">{1}</span>
          <span className="text-caption text-muted-foreground">{` ${code}`}</span>
        </span>
      </div>
      <p className="mt-auto border-t border-rule pt-3 text-caption text-muted-foreground">
        {code === 'USD' ? t('exchange.baseDesc') : t('exchange.baseDescOther', { code })}
      </p>
    </section>
  );
}
