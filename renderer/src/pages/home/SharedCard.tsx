import { Users } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { SharedTargetList } from '#page/api/SharingService.ts';
import { useViewAddress } from '#page/billParts/address/useViewAddress.ts';
import { Card } from '#page/components/Card.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { type SharedRow, sharedRows } from './sharedRows.ts';

const SHOWN = 6;

/** Accounts and cost centers that others let the user see. */
export function SharedCard({ targets }: { targets: SharedTargetList }) {
  const { t } = useTranslation('home');
  const rows = sharedRows(targets);
  if (rows.length === 0) return null;
  return (
    <Card className="gap-0 py-0">
      <CardHeading title={t('shared.title')}>
        <Link to="/sharing" className="ml-auto text-caption text-muted-foreground hover:text-foreground">
          {`${t('shared.all')} →`}
        </Link>
      </CardHeading>
      <ul className="grid gap-x-4 p-2 @2xl:grid-cols-2">
        {rows.slice(0, SHOWN).map(({ key, ...row }) => (
          <Row key={key} {...row} />
        ))}
      </ul>
    </Card>
  );
}

function Row({ name, via, team, provider, to }: Omit<SharedRow, 'key'>) {
  const { t } = useTranslation('home');
  const addressOf = useViewAddress();
  return (
    <li>
      <Link to={addressOf(to)} className="flex items-center gap-3 rounded-control px-2 py-1.5 hover:bg-accent">
        {provider === undefined ? <ScopeAvatar name={name} /> : <ProviderLogo type={provider} />}
        <span className="min-w-0">
          <span title={name} className="block truncate font-medium">
            {name}
          </span>
          <span className="flex items-center gap-1 text-caption text-muted-foreground">
            {team && <Users aria-hidden className="size-3 shrink-0" />}
            <span className="truncate">{t(team ? 'shared.team' : 'shared.from', { name: via })}</span>
          </span>
        </span>
      </Link>
    </li>
  );
}
