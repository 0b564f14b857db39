import { ArrowLeftRight, Cloud, type LucideIcon, ReceiptText, RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { numberText } from '#common/numberText.ts';
import { periodParams } from '#page/billParts/address/periodParams.ts';
import { useViewAddress } from '#page/billParts/address/useViewAddress.ts';
import { Card } from '#page/components/Card.tsx';
import { useToday } from '#page/components/useToday.ts';

interface HomeQuickLinksProps {
  accountCount?: number | undefined;
  domainCount?: number | undefined;
  activeJobs?: number | undefined;
}

/** An absent number isn't known; zero is. */
const shown = (value: number | undefined) => (value === undefined ? '—' : numberText(value));

export function HomeQuickLinks({ accountCount, domainCount, activeJobs }: HomeQuickLinksProps) {
  const { t } = useTranslation('home');
  const addressOf = useViewAddress();
  const today = useToday();
  return (
    <Card className="py-0">
      <nav
        aria-label={t('quickActions.label')}
        className="grid grid-cols-2 @4xl:grid-cols-4 [&>*]:border-rule [&>*:not(:first-child)]:@4xl:border-l [&>*:nth-child(even)]:border-l [&>*:nth-child(n+3)]:border-t [&>*:nth-child(n+3)]:@4xl:border-t-0"
      >
        <Tile
          // The month whose cost stands above.
          to={addressOf('/bills/accounts', periodParams(today.slice(0, 7)))}
          icon={ReceiptText}
          title={t('nav:bills')}
          detail={t('quickActions.bills')}
        />
        <Tile
          to="/allocation"
          icon={ArrowLeftRight}
          title={t('nav:allocation')}
          detail={t('quickActions.allocation', { value: shown(domainCount) })}
        />
        <Tile
          to="/sync"
          icon={RefreshCw}
          title={t('nav:sync')}
          detail={t('quickActions.sync', { value: shown(activeJobs) })}
        />
        <Tile
          to="/accounts"
          icon={Cloud}
          title={t('nav:accounts')}
          detail={t('quickActions.accounts', { value: shown(accountCount) })}
        />
      </nav>
    </Card>
  );
}

function Tile({ to, icon: Icon, title, detail }: { to: string; icon: LucideIcon; title: string; detail: string }) {
  return (
    <Link to={to} className="flex items-center gap-4 px-4 py-2.5 transition-colors duration-150 hover:bg-accent">
      <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        <span className="block truncate font-medium">{title}</span>
        <span className="tnum block truncate text-caption text-muted-foreground">{detail}</span>
      </span>
    </Link>
  );
}
