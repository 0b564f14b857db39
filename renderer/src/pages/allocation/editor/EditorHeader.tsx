import { Link2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BillIncludes } from '#common/billRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import type { BoundAccount } from '#page/api/AllocationService.ts';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { BasisMenu } from '../basis/BasisMenu.tsx';

interface EditorHeaderProps {
  domain: { id: string; name: string };
  rulesetId: string;
  basis: BoundAccount;
  account: { id: string; name: string; type: string };
  month: string;
  /** Whether the two counts have come. */
  loaded: boolean;
  count: number;
  unassigned: number;
}

/** Which account is divided, by what, and how far it has come. */
export function EditorHeader({
  domain,
  rulesetId,
  basis,
  account,
  month,
  loaded,
  count,
  unassigned,
}: EditorHeaderProps) {
  const { t } = useTranslation('bills');
  const done = count - unassigned;
  return (
    <div className="flex min-h-[54px] shrink-0 flex-wrap items-center gap-x-4 gap-y-2 rounded-card border border-border bg-card py-1 pr-3 pl-3">
      <Identity mark={<ProviderLogo type={account.type} />} name={account.name || account.id} id={account.id} />
      {basis.includes && <SharedScope includes={basis.includes} />}
      <div className="ml-auto flex flex-wrap items-center gap-x-4 gap-y-2">
        <span className="hidden h-7 max-w-48 items-center gap-2 rounded-full bg-secondary pr-3 pl-1 font-medium lg:flex">
          <ScopeAvatar name={domain.name || '?'} size="xs" />
          <span className="truncate">{domain.name}</span>
        </span>
        <BasisMenu domainId={domain.id} rulesetId={rulesetId} account={basis} disabled={month !== ''} labeled />
        <div className="tnum w-60" title={loaded ? t('allocation.edit.progress', { done, total: count }) : undefined}>
          <div className="mb-1.5 flex items-baseline gap-1.5 text-caption">
            <span className="text-muted-foreground">{t('allocation.edit.colProgress')}</span>
            <b className="text-body font-semibold">{loaded ? done : '—'}</b>
            <span className="text-muted-foreground">{`/ ${loaded ? count : '—'}`}</span>
            {unassigned > 0 && (
              <span className="ml-auto text-warning">{t('allocation.edit.todo', { count: unassigned })}</span>
            )}
          </div>
          <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-foreground/10">
            <div
              className="h-full rounded-full bg-brand"
              style={{ width: `${count > 0 ? (done / count) * 100 : 0}%` }}
            />
          </div>
        </div>
      </div>
    </div>
  );
}

/** What of a shared account its owner gives away; no other costs of it are divided here. */
function SharedScope({ includes }: { includes: Partial<BillIncludes> }) {
  const { t } = useTranslation('bills');
  const parts = [...(includes.dimensions ?? []), ...(includes.tag?.key ? [includes.tag] : [])];
  if (parts.length === 0) return null;
  const scope = parts.map(({ key, values }) => `${key} = ${valuesText(values)}`).join('；');
  return (
    <WithTooltip tip={t('allocation.edit.sharedScopeHint')}>
      <span className="flex h-6 max-w-80 min-w-0 items-center gap-1.5 rounded-full bg-info/12 px-2.5 text-caption text-info">
        <Link2 aria-hidden className="size-3.5 shrink-0" />
        <span className="truncate">{t('allocation.edit.sharedScope', { scope })}</span>
      </span>
    </WithTooltip>
  );
}
