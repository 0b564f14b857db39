import { CalendarDays, Check, Clock, type LucideIcon, Pause, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { useCutTextTitle } from '#page/components/table/useCutTextTitle.ts';
import { locationLabel, providerName } from '#page/config/providers.ts';
import { formatDateCell } from '../parts/formatDateCell.ts';
import { AccountCredHealthBadge } from './AccountCredHealthBadge.tsx';

/** Which account this is and how it does. */
export function AccountHeader({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const { id, name, type, location, currency, cronSpec, updatedAt } = account;
  const SyncIcon = cronSpec?.enabled ? Check : Pause;
  return (
    <section className="rounded-card border border-border bg-card" {...useCutTextTitle()}>
      <div className="flex items-center gap-3.5 px-4 py-3.5">
        <ProviderLogo type={type} size="lg" />
        <div className="min-w-0">
          <h2 className="text-lg leading-6 font-semibold tracking-[-0.01em] wrap-anywhere select-text">{name || id}</h2>
          <div className="mt-0.5 flex items-center gap-1.5 text-muted-foreground">
            {[providerName(type), ...(location ? [locationLabel(location)] : [])].join(' · ')}
            {currency && (
              <>
                {' · '}
                <CurrencyFlag currency={currency} />
              </>
            )}
          </div>
        </div>
      </div>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3 border-t border-rule px-4 py-3 sm:grid-cols-4">
        <Meta label={t('detail.accountId')} mono>
          {id}
        </Meta>
        <Meta label={t('columns.cron')} icon={Clock}>
          <span className={cn('flex items-center gap-1.5', !cronSpec?.enabled && 'text-muted-foreground')}>
            <SyncIcon aria-hidden className={cn('size-4', cronSpec?.enabled && 'text-success')} />
            {t(cronSpec?.enabled ? 'detail.autoSyncOn' : 'detail.autoSyncOff')}
          </span>
        </Meta>
        <Meta label={t('columns.credHealth')} icon={ShieldCheck}>
          <AccountCredHealthBadge account={account} />
        </Meta>
        <Meta label={t('columns.updatedAt')} icon={CalendarDays}>
          {formatDateCell(updatedAt)}
        </Meta>
      </dl>
    </section>
  );
}

interface MetaProps {
  label: string;
  icon?: LucideIcon;
  mono?: boolean;
  children: ReactNode;
}

function Meta({ label, icon: Icon, mono = false, children }: MetaProps) {
  return (
    <div className="flex min-w-0 flex-col justify-end">
      <dt className="flex items-center gap-1.5 text-caption text-muted-foreground">
        {Icon && <Icon aria-hidden className="size-3.5 shrink-0" />}
        <span className="min-w-0">{label}</span>
      </dt>
      <dd className={cn('tnum mt-0.5 h-5 truncate select-text', mono && 'font-mono')}>{children}</dd>
    </div>
  );
}
