import { CalendarClock } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { AccountCronSection } from '#page/pages/sync/index.ts';

/** When the engine fetches the account's bills. */
export function CronSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  return (
    <section className="rounded-card border border-border bg-card">
      <CardHeading
        title={t('cronSection.title')}
        icon={<CalendarClock aria-hidden className="size-4 shrink-0 text-muted-foreground" />}
      />
      <div className="p-4">
        <AccountCronSection account={account} />
      </div>
    </section>
  );
}
