import { Building2, Cloud, type LucideIcon, Tags } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { Card } from '#page/components/Card.tsx';

export interface CountState {
  count?: number | undefined;
  pending: boolean;
  error: boolean;
}

interface AssetOverviewProps {
  accountCount: number;
  domains: CountState;
  vtags: CountState;
  vtagValueCount?: number | undefined;
}

export function AssetOverview({ accountCount, domains, vtags, vtagValueCount = 0 }: AssetOverviewProps) {
  const { t } = useTranslation('home');
  return (
    <Card className="flex-row flex-wrap items-center gap-x-3 gap-y-2 px-4 py-3">
      <h2 className="text-title font-semibold">{t('assets.title')}</h2>
      <CountLink
        label={t('accounts.title')}
        to="/accounts"
        icon={Cloud}
        state={{ count: accountCount, pending: false, error: false }}
        detail=""
      />
      <CountLink label={t('assets.domains')} to="/allocation" icon={Building2} state={domains} detail="" />
      <CountLink
        label={t('assets.vtags')}
        to="/vtags"
        icon={Tags}
        state={vtags}
        detail={t('assets.vtagValues', { count: vtagValueCount })}
      />
    </Card>
  );
}

interface CountLinkProps {
  label: string;
  to: string;
  icon: LucideIcon;
  state: CountState;
  detail: string;
}

export function CountLink({ label, to, icon: Icon, state: { count = 0, pending, error }, detail }: CountLinkProps) {
  const { t } = useTranslation('home');
  return (
    <Link to={to} className="group flex min-w-0 flex-col">
      <span className="flex items-center gap-2">
        <Icon aria-hidden className="size-3.5 text-muted-foreground" />
        <span className="tnum text-title font-semibold">{error ? '—' : pending ? '…' : count}</span>
      </span>
      <span className="truncate text-caption text-muted-foreground group-hover:text-foreground">
        {detail && !pending && !error ? `${label} · ${detail}` : label}
      </span>
      {(error || pending) && <span className="sr-only">{t(error ? 'assets.loadFailed' : 'assets.loading')}</span>}
    </Link>
  );
}
