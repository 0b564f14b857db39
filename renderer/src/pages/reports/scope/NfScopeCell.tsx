import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import type { ReportScopeContext } from './ReportScopeContext.ts';
import { type InvalidReason, isSharedScope, resolveSharedUnit } from './reportScopes.ts';
import { scopeAccounts } from './scopeAccounts.ts';
import { AccountAvatar, AllAccountsIcon, CopyIdButton, InvalidBadge, NfScopeBadge, SharedTag } from './scopeBadges.tsx';

interface NfScopeCellProps {
  nf: ReportSubscription;
  ctx: ReportScopeContext;
  invalidReason?: InvalidReason | undefined;
  /** In one line, without ids. */
  compact: boolean;
}

/** What a report covers. */
export function NfScopeCell({ nf, ctx, invalidReason, compact }: NfScopeCellProps) {
  const { t } = useTranslation('notification');
  const size = compact ? 'xs' : 'sm';
  const shared = isSharedScope(nf.type) && <SharedTag />;
  if (invalidReason === 'invalid') {
    const mark = <TriangleAlert aria-hidden className="mx-1.5 size-4 shrink-0 text-destructive" />;
    return <Target compact={compact} avatar={mark} name={t('notificationInvalid')} marks={shared} />;
  }
  const marks = (
    <>
      {shared}
      {invalidReason && <InvalidBadge reason={invalidReason} />}
    </>
  );
  if (nf.type === 'uBill' || nf.type === 'uBillRbac') {
    return <DomainScope nf={nf} ctx={ctx} compact={compact} marks={marks} />;
  }
  if (nf.type === 'pBill') {
    return <Target compact={compact} avatar={<AllAccountsIcon size={size} />} name={t('allAccounts')} />;
  }
  const accounts = scopeAccounts(nf, ctx);
  const [only] = accounts;
  if (!only) {
    return (
      <span className="flex min-w-0 items-center gap-2">
        <NfScopeBadge type={nf.type} size={size} />
        {marks}
      </span>
    );
  }
  if (accounts.length === 1) {
    const avatar = <AccountAvatar type={only.type} size={size} />;
    return <Target compact={compact} avatar={avatar} name={only.name} id={only.id} marks={marks} />;
  }
  // The marks share the width of a single one, so that all names begin at the same place.
  const avatars = (
    <span className="relative flex h-5 w-7 shrink-0">
      {accounts.slice(0, MOST_MARKS).map(({ id, type }, index, shown) => (
        <span
          key={id}
          className="absolute flex rounded-[5px] ring-1 ring-card"
          style={{ left: (index * 8) / (shown.length - 1) }}
        >
          <AccountAvatar type={type} size="xs" />
        </span>
      ))}
    </span>
  );
  return (
    <span className="block min-w-0" title={accounts.map(({ id, name }) => name || id).join(', ')}>
      <Target
        compact={compact}
        avatar={avatars}
        name={t('scopeAccountCount', { count: accounts.length })}
        marks={marks}
      />
    </span>
  );
}

const MOST_MARKS = 4;

function DomainScope({
  nf,
  ctx,
  compact,
  marks,
}: Pick<NfScopeCellProps, 'nf' | 'ctx'> & Pick<TargetProps, 'compact' | 'marks'>) {
  const { t } = useTranslation('notification');
  const { domainId = '', unitId = '', domainName, unitName } = nf.payload?.domain ?? {};
  const shared = nf.type === 'uBillRbac' ? resolveSharedUnit(nf, ctx) : undefined;
  const organisation = ctx.domainMap.get(domainId) || domainName || shared?.domainName || '';
  const name = shared?.name || ctx.unitMap.get(unitId) || organisation || unitName || '';
  const id = unitId || domainId;
  const kind = t('scopeLabel.uBill');
  return (
    <Target
      compact={compact}
      avatar={<ScopeAvatar name={organisation || name || id || kind} size={compact ? 'xs' : 'md'} />}
      name={name || kind}
      id={id}
      marks={marks}
    />
  );
}

interface TargetProps {
  compact: boolean;
  avatar: ReactNode;
  /** "" shows the id alone. */
  name: string;
  id?: string;
  marks?: ReactNode;
}

function Target({ compact, avatar, name, id = '', marks }: TargetProps) {
  return (
    <span className={cn('flex min-w-0 items-center', compact ? 'gap-1.5 text-caption' : 'gap-3')}>
      {avatar}
      <span className="min-w-0">
        {(name || compact) && <span className="block truncate">{name || id}</span>}
        {id && !compact && (
          <span className="block truncate font-mono text-[11px] leading-4 text-muted-on-shell">{id}</span>
        )}
      </span>
      {id && !compact && <CopyIdButton id={id} />}
      {marks}
    </span>
  );
}
