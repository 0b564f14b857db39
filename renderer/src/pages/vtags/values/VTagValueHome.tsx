import { ChartNoAxesCombined, ChevronRight, Pencil, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useReread } from '#page/api/useReread.ts';
import { type VTagKey, type VTagMappingGroup, type VTagValue, VtService } from '#page/api/VtService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useSave } from '#page/components/useSave.ts';
import { modeOf } from '../modeOf.ts';
import { readAccountGroups, useVTagGroups } from '../useVTagGroups.ts';
import { conditionText } from './conditionText.ts';
import { ValuePill } from './marks.tsx';
import { useValueEdit } from './useValueEdit.tsx';

interface VTagValueHomeProps {
  vTag: VTagKey;
  value: VTagValue;
  /** With the value, where the account has it already. */
  onOpenAccount: (accountId: string, valueId?: string) => void;
  onOpenCost: () => void;
  onDeleted: () => void;
}

/** An account that has the value. */
interface Use {
  id: string;
  name: string;
  type: string;
  units: number;
  conditions: string[];
}

const NO_ACCOUNTS: ProvAccount[] = [];
const LIST = 'divide-y divide-rule overflow-clip rounded-card border border-border bg-card';
const ROW = 'flex min-h-[43px] w-full items-center gap-3 px-3 py-1.5';

/** Which cloud accounts have a value, and in how many units. */
export function VTagValueHome({ vTag, value, onOpenAccount, onOpenCost, onDeleted }: VTagValueHomeProps) {
  const { t } = useTranslation('vt');
  const { groups, loading, cause, refresh } = useVTagGroups(vTag.keyId);
  const { rename, remove, dialogs } = useValueEdit(vTag, value, onDeleted);
  const read = useOwnAccounts();
  const accounts = read.data?.data?.accountList ?? NO_ACCOUNTS;
  // While they are read again, a new account may be missing.
  const accountsReady = read.data !== null && !read.refreshing && !read.error;
  const uses = usesOf(groups?.filter(({ valId }) => valId === value.id) ?? []);
  const units = uses.reduce((sum, use) => sum + use.units, 0);

  function body() {
    if (loading) return <LoadingState variant="table" label={t('loading')} />;
    if (!groups) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (uses.length === 0) {
      if (read.loading) return <LoadingState variant="table" label={t('loading')} />;
      if (!read.data) return <QueryErrorState error={read.cause} onRetry={read.refresh} />;
      return (
        <>
          <p className="mb-3 text-muted-foreground">{t('value.empty', { value: value.value })}</p>
          <ul className={LIST}>
            {accounts.map(account => (
              <li key={account.id}>
                <OpenRow action={t('home.assign')} onClick={() => onOpenAccount(account.id)}>
                  <span className="min-w-0 flex-1">
                    <Identity mark={<ProviderLogo type={account.type} />} name={account.name} id={account.id} />
                  </span>
                </OpenRow>
              </li>
            ))}
          </ul>
        </>
      );
    }
    return (
      <ul className={LIST}>
        {uses.map(use => {
          const account = accounts.find(({ id }) => id === use.id);
          if (!account && accountsReady) return <LostAccount key={use.id} vTag={vTag} value={value} use={use} />;
          const parts = [
            t(modeOf(account, vTag.keyId) === 'resource' ? 'modeResource' : 'modeDim'),
            ...(use.units ? [t('value.units', { count: use.units })] : []),
            ...use.conditions.map(cond => t('value.byFilter', { cond })),
          ];
          return (
            <li key={use.id}>
              <OpenRow action={t('value.assign')} onClick={() => onOpenAccount(use.id, value.id)}>
                <Identity
                  mark={<ProviderLogo type={account?.type ?? use.type} />}
                  name={account?.name || use.name}
                  id={use.id}
                />
                <span className="tnum ml-auto min-w-0 truncate text-muted-foreground" title={parts.join(' · ')}>
                  {parts.join(' · ')}
                </span>
              </OpenRow>
            </li>
          );
        })}
      </ul>
    );
  }
  return (
    <>
      <div className="mb-3 flex min-h-8 flex-wrap items-center gap-3">
        <ValuePill values={vTag.values ?? []} valueId={value.id} label={value.value} />
        {groups && (
          <span className="tnum min-w-0 truncate text-muted-foreground">
            {units ? t('value.summary', { accounts: uses.length, units }) : t('value.usedBy', { count: uses.length })}
          </span>
        )}
        <span className="ml-auto flex items-center gap-1">
          <Button variant="secondary" size="sm" onClick={onOpenCost}>
            <ChartNoAxesCombined aria-hidden />
            {t('value.openCost')}
          </Button>
          <IconButton label={t('actions.rename')} onClick={rename}>
            <Pencil aria-hidden />
          </IconButton>
          <IconButton label={t('actions.delete')} onClick={() => void remove()}>
            <Trash2 aria-hidden />
          </IconButton>
        </span>
      </div>
      {body()}
      {dialogs}
    </>
  );
}

function usesOf(groups: readonly VTagMappingGroup[]): Use[] {
  return [...Map.groupBy(groups, ({ accountId }) => accountId)].map(([id, own]) => ({
    id,
    name: own[0]!.accountName,
    type: own[0]!.accountType,
    units: own.reduce((sum, { mrns }) => sum + (mrns?.length ?? 0), 0),
    conditions: own.filter(({ mrns }) => !mrns?.length).map(({ includes }) => conditionText(includes)),
  }));
}

interface OpenRowProps {
  action: string;
  onClick: () => void;
  children: ReactNode;
}

function OpenRow({ action, onClick, children }: OpenRowProps) {
  return (
    <button type="button" className={`${ROW} hover:bg-accent focus-visible:-outline-offset-2`} onClick={onClick}>
      {children}
      <span className="flex shrink-0 items-center gap-1 font-medium">
        {action}
        <ChevronRight aria-hidden className="size-4 text-muted-foreground" />
      </span>
    </button>
  );
}

/** An account that is gone still holds the value, and can only let go of it. */
function LostAccount({ vTag: { keyId }, value, use }: { vTag: VTagKey; value: VTagValue; use: Use }) {
  const { t } = useTranslation('vt');
  const reread = useReread();
  const [asking, setAsking] = useState(false);
  const { save, saving } = useSave(
    async () => {
      try {
        for (const group of await readAccountGroups(keyId, use.id, value.id)) {
          const isOwn = group.accountId === use.id && group.keyId === keyId && group.valId === value.id;
          if (isOwn) await VtService.deleteVTagMappingGroup(group.groupId);
        }
      } finally {
        for (const name of ['vt', 'vtRes']) void reread([name]);
      }
    },
    { saved: t('orphanAccount.done'), failed: t('failed') },
  );
  const confirm = async () => {
    if (await save()) setAsking(false);
  };
  return (
    <li className={ROW}>
      <Identity mark={<ProviderLogo type={use.type} />} name={use.name} id={use.id} />
      <Badge variant="warning">{t('orphanAccount.status')}</Badge>
      <Button variant="outline" size="sm" className="ml-auto h-7" onClick={() => setAsking(true)}>
        {t('orphanAccount.remove')}
      </Button>
      {asking && (
        <FormDialog
          title={t('orphanAccount.remove')}
          submit={t('orphanAccount.remove')}
          destructive
          saving={saving}
          onClose={() => !saving && setAsking(false)}
          onSubmit={() => void confirm()}
        >
          <p>{t('orphanAccount.confirm', { account: use.id, value: value.value })}</p>
        </FormDialog>
      )}
    </li>
  );
}
