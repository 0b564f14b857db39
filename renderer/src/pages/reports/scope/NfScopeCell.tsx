import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import type { ReportScopeContext } from './ReportScopeContext.ts';
import { type InvalidReason, isSharedScope, resolveSharedUnit } from './reportScopes.ts';
import { scopeAccounts } from './scopeAccounts.ts';
import {
  AccountAvatar,
  AllAccountsIcon,
  CopyIdButton,
  InvalidBadge,
  Lines,
  NfScopeBadge,
  SharedTag,
} from './scopeBadges.tsx';

interface NfScopeCellProps {
  nf: ReportSubscription;
  ctx: ReportScopeContext;
  invalidReason?: InvalidReason | undefined;
  /** Stands below the name, where lists have one column for all. */
  note?: ReactNode;
}

/** What a report covers. */
export function NfScopeCell({ nf, ctx, invalidReason, note }: NfScopeCellProps) {
  const { t } = useTranslation('notification');
  const shared = isSharedScope(nf.type) && <SharedTag />;
  if (invalidReason === 'invalid') {
    return (
      <span className="flex min-w-0 items-center gap-3">
        <span className="flex size-7 shrink-0 items-center justify-center">
          <TriangleAlert aria-hidden className="size-4 text-destructive" />
        </span>
        <Lines name={<span className="text-muted-on-shell">{t('notificationInvalid')}</span>} note={note} />
        {shared}
      </span>
    );
  }
  const marks = (
    <>
      {shared}
      {invalidReason && <InvalidBadge reason={invalidReason} />}
    </>
  );
  if (nf.type === 'uBill' || nf.type === 'uBillRbac') {
    return <DomainScope nf={nf} ctx={ctx} note={note} marks={marks} />;
  }
  if (nf.type === 'pBill') {
    return <Target avatar={<AllAccountsIcon />} name={t('allAccounts')} note={note} />;
  }
  const accounts = scopeAccounts(nf, ctx);
  const [only] = accounts;
  if (!only) {
    return (
      <span className="flex min-w-0 items-center gap-2">
        <NfScopeBadge type={nf.type} note={note} />
        {marks}
      </span>
    );
  }
  if (accounts.length === 1) {
    const avatar = <AccountAvatar type={only.type} size="sm" />;
    return <Target avatar={avatar} name={only.name} id={only.id} note={note} marks={marks} />;
  }
  return (
    <span className="flex min-w-0 items-center gap-3" title={accounts.map(({ id, name }) => name || id).join(', ')}>
      {/* The marks share the width of a single one, so that all names begin at the same place. */}
      <span className="relative flex h-5 w-7 shrink-0">
        {accounts.slice(0, MOST_MARKS).map(({ id, type }, index, shown) => (
          <span
            key={id}
            className="absolute flex rounded-[5px] ring-1 ring-card"
            style={{ left: (index * 8) / Math.max(1, shown.length - 1) }}
          >
            <AccountAvatar type={type} size="xs" />
          </span>
        ))}
      </span>
      <Lines name={t('scopeAccountCount', { count: accounts.length })} note={note} />
      {marks}
    </span>
  );
}

const MOST_MARKS = 4;

function DomainScope({ nf, ctx, note, marks }: Pick<NfScopeCellProps, 'nf' | 'ctx' | 'note'> & Marks) {
  const { t } = useTranslation('notification');
  const { domainId = '', unitId = '', domainName, unitName } = nf.payload?.domain ?? {};
  const shared = nf.type === 'uBillRbac' ? resolveSharedUnit(nf, ctx) : undefined;
  const organisation = ctx.domainMap.get(domainId) || domainName || shared?.domainName || '';
  const name = shared?.name || ctx.unitMap.get(unitId) || organisation || unitName || '';
  const id = unitId || domainId;
  const kind = t('scopeLabel.uBill');
  return (
    <Target
      avatar={<ScopeAvatar name={organisation || name || id || kind} />}
      name={name || kind}
      id={id}
      note={note}
      marks={marks}
    />
  );
}

interface Marks {
  marks?: ReactNode;
}

interface TargetProps extends Marks {
  avatar: ReactNode;
  /** "" shows the id alone. */
  name: string;
  id?: string;
  note: ReactNode;
}

function Target({ avatar, name, id = '', note, marks }: TargetProps) {
  return (
    <span className="flex min-w-0 items-center gap-3">
      {avatar}
      {note ? (
        <Lines name={name || id} note={note} />
      ) : (
        <Lines name={name} note={id && <span className="font-mono">{id}</span>} />
      )}
      {!note && id && <CopyIdButton id={id} />}
      {marks}
    </span>
  );
}
