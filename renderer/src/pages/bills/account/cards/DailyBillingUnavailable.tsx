import { useTranslation } from 'react-i18next';
import { BillCard } from '#page/billParts/cards/BillCard.tsx';

/** Stands in the place of a daily view of an account whose provider reports months only. */
export function DailyBillingUnavailable({ title }: { title: string }) {
  const { t } = useTranslation('bills');
  return (
    <BillCard title={title} className="h-full min-h-40">
      <div className="flex flex-1 items-center justify-center px-6 pb-8 text-center text-balance text-muted-foreground">
        {t('billOverview.monthlyOnly.dailyUnavailable')}
      </div>
    </BillCard>
  );
}
