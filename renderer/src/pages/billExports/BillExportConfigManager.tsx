import { Plus, ShieldCheck } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { refreshAll } from '#page/api/refreshAll.ts';
import { useBillExports } from '#page/api/useBillExports.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useReread } from '#page/api/useReread.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { BillExportFormModal } from './BillExportFormModal.tsx';
import { ConfigList } from './ConfigList.tsx';
import { DeleteExportDialog } from './DeleteExportDialog.tsx';
import { PermissionModal } from './PermissionModal.tsx';
import { ReadAgainButton } from './ReadAgainButton.tsx';
import { ViewExportAccountsModal } from './ViewExportAccountsModal.tsx';

const NO_ACCOUNTS: readonly ProvAccount[] = [];
/** The width in pixels from which the table has room. */
const TABLE_WIDTH = 900;

export function BillExportConfigManager() {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(TABLE_WIDTH);
  const list = useBillExports('');
  const ownAccounts = useOwnAccounts();
  const accounts = ownAccounts.data?.data?.accountList ?? NO_ACCOUNTS;
  const accountMap = useMemo(() => new Map(accounts.map(account => [account.id, account])), [accounts]);
  // Without their list no account has a name here.
  const unnamed = ownAccounts.data ? null : ownAccounts.cause;
  const reread = useReread();

  const [formOpen, setFormOpen] = useState(false);
  const [editing, setEditing] = useState<BillExportConfig>();
  const [permissionOpen, setPermissionOpen] = useState(false);
  const [viewTarget, setViewTarget] = useState<BillExportConfig | null>(null);
  const [deleteTarget, setDeleteTarget] = useState<BillExportConfig | null>(null);
  const edit = useCallback((config?: BillExportConfig) => {
    setEditing(config);
    setFormOpen(true);
  }, []);

  const refresh = () => refreshAll(list, ownAccounts);

  const action = (label: string, Icon: typeof Plus, variant: 'default' | 'outline', onClick: () => void) => (
    <Button
      variant={variant}
      size={compact ? 'icon' : 'default'}
      aria-label={label}
      title={compact ? label : undefined}
      onClick={onClick}
    >
      <Icon aria-hidden />
      {!compact && label}
    </Button>
  );
  function body() {
    if (list.loading || ownAccounts.loading) return <LoadingState variant="table" label={t('loading')} />;
    if (list.cause && !list.known) {
      return <QueryErrorState error={list.cause} onRetry={list.refresh} className="border-0" />;
    }
    if (list.exports.length === 0) {
      return (
        <StatePanel
          className="border-0"
          title={t('billExport.noConfigs')}
          description={t('billExport.globalHint')}
          action={
            <Button variant="outline" onClick={() => edit()}>
              <Plus aria-hidden />
              {t('billExport.addStorage')}
            </Button>
          }
        />
      );
    }
    return (
      <ConfigList
        configs={list.exports}
        accountMap={accountMap}
        compact={compact}
        error={list.cause ?? unnamed}
        onRetry={refresh}
        onEdit={edit}
        onDelete={setDeleteTarget}
        onViewAccounts={setViewTarget}
      />
    );
  }
  return (
    <div ref={ref} className="flex flex-col gap-3">
      <div className="flex justify-end gap-2">
        {action(t('billExport.jsonPolicy'), ShieldCheck, 'outline', () => setPermissionOpen(true))}
        {action(t('billExport.addStorage'), Plus, 'default', () => edit())}
      </div>
      <section className="overflow-clip rounded-card border border-border bg-card">
        <CardHeading title={t('billExport.configsTitle')} className="pr-1.5 pl-3">
          {list.exports.length > 0 && (
            <Badge variant="secondary" className="tnum">
              {list.exports.length}
            </Badge>
          )}
          <span className="ml-auto">
            <ReadAgainButton list={{ ...list, refresh }} iconOnly={compact} />
          </span>
        </CardHeading>
        {body()}
      </section>
      <BillExportFormModal
        open={formOpen}
        accounts={accounts}
        accountRead={ownAccounts}
        exportItem={editing}
        onClose={() => setFormOpen(false)}
        onSaved={() => void reread(qk.billExport.list())}
      />
      <PermissionModal open={permissionOpen} onClose={() => setPermissionOpen(false)} />
      {viewTarget && (
        <ViewExportAccountsModal exportItem={viewTarget} accountMap={accountMap} onClose={() => setViewTarget(null)} />
      )}
      {deleteTarget && <DeleteExportDialog exportItem={deleteTarget} onClose={() => setDeleteTarget(null)} />}
    </div>
  );
}
