import { Pencil, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import type { VTagKey, VTagValue } from '#page/api/VtService.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useVTagGroups } from '../useVTagGroups.ts';
import { ValuePill } from './marks.tsx';
import { useValueEdit } from './useValueEdit.tsx';

interface VTagValueHomeProps {
  vTag: VTagKey;
  value: VTagValue;
  onDeleted: () => void;
}

/** Which cloud accounts have a value, and in how many units. */
export function VTagValueHome({ vTag, value, onDeleted }: VTagValueHomeProps) {
  const { t } = useTranslation('vt');
  const { groups, loading, cause, refresh } = useVTagGroups(vTag.keyId);
  const { uses, rename, remove, dialogs } = useValueEdit(vTag, value, onDeleted);
  const accounts = useOwnAccounts().data?.data?.accountList ?? [];
  const own = groups?.filter(({ valId }) => valId === value.id) ?? [];
  const rows = [...Map.groupBy(own, ({ accountId }) => accountId)].map(([id, [first, ...others]]) => {
    const account = accounts.find(each => each.id === id);
    return {
      id,
      name: account?.name || first?.accountName || id,
      type: account?.type ?? first?.accountType,
      mode: account?.ext?.vtagKeyMode?.[vTag.keyId] === 'resource' ? 'modeResource' : 'modeDim',
      units: [first, ...others].reduce((sum, group) => sum + (group?.mrns?.length ?? 0), 0),
    };
  });
  const units = rows.reduce((sum, row) => sum + row.units, 0);

  function body() {
    if (loading) return <LoadingState variant="table" label={t('loading')} />;
    if (!groups) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (rows.length === 0) return <StatePanel title={t('value.unused')} />;
    return (
      <ul className="divide-y divide-border rounded-card border border-border bg-card">
        {rows.map(row => (
          <li key={row.id} className="flex min-h-[43px] items-center gap-2.5 px-3 py-1.5 leading-4">
            <ProviderLogo type={row.type ?? null} />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{row.name}</span>
              <span className="block truncate font-mono text-[11px] text-muted-foreground">{row.id}</span>
            </span>
            <span className="tnum shrink-0 text-muted-foreground">
              {[t(row.mode), ...(row.units ? [t('value.units', { count: row.units })] : [])].join(' · ')}
            </span>
          </li>
        ))}
      </ul>
    );
  }
  return (
    <>
      <div className="mb-3 flex h-8 items-center gap-3">
        <ValuePill values={vTag.values ?? []} valueId={value.id} label={value.value} />
        {uses !== undefined && (
          <span className="tnum min-w-0 flex-1 truncate text-muted-foreground">
            {units ? t('value.summary', { accounts: uses, units }) : t('value.usedBy', { count: uses })}
          </span>
        )}
        <span className="ml-auto flex">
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
