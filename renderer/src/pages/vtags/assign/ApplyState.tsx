import { useTranslation } from 'react-i18next';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';
import { Button } from '#page/components/Button.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useSave } from '#page/components/useSave.ts';

interface ApplyStateProps {
  /** Of the account. */
  groups: readonly VTagMappingGroup[];
  /** When they were read. */
  readAt: number;
  month: string;
  reload: () => Promise<unknown>;
}

const PATIENCE_MS = 10 * 60_000;

/** How far the saved values have got into the bills. */
export function ApplyState({ groups, readAt, month, reload }: ApplyStateProps) {
  const { t } = useTranslation('vt');
  const applying = groups.filter(({ status }) => status === 'Updating');
  // A group that failed won't begin again by itself either.
  const stuck = groups.filter(
    ({ status, updatedAt }) =>
      status === 'Failed' || (status === 'Updating' && readAt - Date.parse(updatedAt) > PATIENCE_MS),
  );
  const { save, saving } = useSave(
    async () => {
      for (const { groupId } of stuck) await VtService.restartVTagMappingGroupsJob({ groupId, month });
    },
    { failed: t('failed') },
  );
  if (stuck.length > 0) {
    const reasons = stuck.flatMap(({ error }) => error || []);
    return (
      <span className="flex items-center gap-2 text-warning" title={[...new Set(reasons)].join('\n') || undefined}>
        {t('account.applyStuck')}
        <Button variant="outline" size="sm" className="h-7" disabled={saving} onClick={() => void save().then(reload)}>
          {saving && <Spinner className="size-3.5" />}
          {t('account.reapply')}
        </Button>
      </span>
    );
  }
  if (applying.length === 0) return null;
  const sum = (field: 'processed' | 'totalCount') => applying.reduce((total, group) => total + (group[field] ?? 0), 0);
  return (
    <span className="tnum flex items-center gap-2 text-muted-foreground" title={t('account.applyingHint')}>
      <Spinner className="size-4" />
      {t('account.applying', { done: sum('processed'), total: sum('totalCount') })}
    </span>
  );
}
