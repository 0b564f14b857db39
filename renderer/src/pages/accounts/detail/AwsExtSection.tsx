import { Database } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService, type AwsExport } from '#page/api/AccountService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import {
  defaultS3Source,
  listedExportSettings,
  resolvedExport,
  type S3Source,
  s3Settings,
  type SourceMode,
} from '../awsSource/awsExports.ts';
import { exportColumns } from '../awsSource/exportColumns.tsx';
import { S3SourceFields } from '../awsSource/S3SourceFields.tsx';
import { SourceModes } from '../awsSource/SourceModes.tsx';
import { Section } from '../parts/Section.tsx';

/** Every source that isn't chosen is taken back. */
const noSource = { sourceMode: '', exportArn: '', reportName: '' };

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

function storedS3Source(ext: ProvAccount['ext']): S3Source {
  const stored = Object.keys(defaultS3Source).map(field => [field, ext?.[field]] as const);
  return { ...defaultS3Source, ...Object.fromEntries(stored.filter(([, value]) => typeof value === 'string')) };
}

/** Where the costs of a stored AWS account are read. What is typed stays when the account is read again. */
export function AwsExtSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const [mode, setMode] = useState<SourceMode>(account.ext?.['sourceMode'] === 's3' ? 's3' : 'list');
  const arn = useDraft(account.id, { exportArn: textOf(account.ext?.['exportArn']) });
  const s3 = useDraft(account.id, storedS3Source(account.ext));
  return (
    <Section title={t('extSection.title')} icon={Database}>
      <SourceModes value={mode} onChange={setMode} />
      {mode === 'list' && <ExportList account={account} />}
      {mode === 'arn' && (
        <ArnSource account={account} value={arn.draft.exportArn} onChange={exportArn => arn.change({ exportArn })} />
      )}
      {mode === 's3' && <S3SourceForm account={account} draft={s3.draft} change={s3.change} />}
    </Section>
  );
}

/** Its own mark goes with the list, which is read again after every write. */
const persistExt = (account: ProvAccount, ext: Record<string, string>) =>
  AccountService.updateProvAccount(account.id, { ext });

const searchText = ({ name, arn, exportType = '', dataTable = '' }: AwsExport) =>
  [name, arn, exportType, dataTable].join('\n');

function ExportList({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const [pending, setPending] = useState<AwsExport | null>(null);
  const exports = useAsyncData(
    async () => {
      const action = { provider: account.type, action: 'LIST_EXPORTS', payload: {} } as const;
      return (await AccountService.accountActionAwsListExport(account.id, action)).data?.data ?? [];
    },
    [account.id, account.type],
    { name: ['accountAwsListExport'], enabled: Boolean(account.id) },
  );
  const columns = useMemo(
    () =>
      exportColumns({
        name: t('extSection.aws.name'),
        type: t('extSection.aws.type'),
        isChosen: ({ selected }) => selected === true,
      }),
    [t],
  );
  const table = useTableModel({
    data: useMemo(() => exports.data ?? [], [exports.data]),
    columns,
    getRowId: ({ arn }, index) => arn || String(index),
    globalFilterFn: useMemo(() => searchFilterFn<AwsExport>(searchText), []),
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
    initialState: { pagination: { pageIndex: 0, pageSize: 20 } },
  });
  const total = table.getFilteredRowModel().rows.length;
  return (
    <div className="rounded-control border border-border">
      <DataTable
        table={table}
        toolbar
        enableColumnVisibility={false}
        searchPlaceholder={t('extSection.aws.search')}
        loading={exports.loading}
        refreshing={exports.refreshing}
        error={exports.cause}
        emptyMessage={t('extSection.aws.noExports')}
        onRefresh={exports.reload}
        refreshSuccessMessage={t('sync:refreshed')}
        refreshErrorMessage={t('sync:refreshFailed')}
        onRowClick={({ original }) => setPending(original)}
        footer={total > 0 && <DataTablePagination table={table} pageSizeOptions={[10, 20, 50, 100]} />}
      />
      {pending && <SwitchSource account={account} record={pending} onClose={() => setPending(null)} />}
    </div>
  );
}

interface SwitchSourceProps {
  account: ProvAccount;
  record: AwsExport;
  onClose: () => void;
}

function SwitchSource({ account, record, onClose }: SwitchSourceProps) {
  const { t } = useTranslation('account');
  const { save, saving } = useSave(() => persistExt(account, { ...noSource, ...listedExportSettings(record) }), {
    saved: t('extSection.saveSuccess'),
    failed: t('extSection.saveFailed'),
  });
  return (
    <FormDialog
      title={t('extSection.aws.confirmTitle')}
      description={t('extSection.aws.confirmDesc')}
      submit={t(saving ? 'extSection.saving' : 'extSection.aws.confirmUse')}
      saving={saving}
      onClose={onClose}
      onSubmit={() => void save().then(saved => saved && onClose())}
    >
      <div className="min-w-0 rounded-control bg-foreground/4 px-3 py-2">
        <div className="truncate font-medium">{record.name || record.dataTable}</div>
        <div className="truncate text-muted-foreground">{record.dataTable || record.exportType}</div>
        {record.arn && (
          <div title={record.arn} className="truncate font-mono text-caption text-muted-foreground">
            {record.arn}
          </div>
        )}
      </div>
    </FormDialog>
  );
}

interface ArnSourceProps {
  account: ProvAccount;
  value: string;
  onChange: (next: string) => void;
}

function ArnSource({ account, value, onChange }: ArnSourceProps) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const exportArn = value.trim();
  const { save, saving } = useSave(
    async () => {
      const action = { provider: account.type, action: 'RESOLVE_EXPORT', payload: { exportArn } } as const;
      const answer = await AccountService.accountActionAwsResolveExport(account.id, action);
      const { arn } = resolvedExport(answer, t('extSection.aws.manualArnFailed'));
      await persistExt(account, { ...noSource, exportArn: arn });
    },
    { saved: t('extSection.saveSuccess'), failed: t('extSection.aws.manualArnFailed') },
  );
  return (
    <div className="flex flex-col gap-2">
      <p className="text-caption text-muted-foreground">{t('extSection.aws.manualArnDesc')}</p>
      <div className="flex gap-2">
        <Input
          aria-label={t('awsSource.sourceModeArn')}
          className="min-w-0 flex-1 font-mono"
          spellCheck={false}
          placeholder="arn:aws:bcm-data-exports:..."
          value={value}
          onChange={event => onChange(event.target.value)}
        />
        <WorkButton
          working={saving}
          disabled={saving}
          onClick={() => (exportArn ? void save() : toast.error(t('extSection.aws.manualArnEmpty')))}
        >
          {t(saving ? 'extSection.saving' : 'extSection.aws.manualArnVerifyUpdate')}
        </WorkButton>
      </div>
    </div>
  );
}

interface S3SourceFormProps {
  account: ProvAccount;
  draft: S3Source;
  change: (part: Partial<S3Source>) => void;
}

function S3SourceForm({ account, draft, change }: S3SourceFormProps) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const { save, saving } = useSave(() => persistExt(account, { ...noSource, ...s3Settings(draft) }), {
    saved: t('extSection.saveSuccess'),
    failed: t('extSection.saveFailed'),
  });
  return (
    <div className="flex flex-col gap-3">
      <p className="text-caption text-muted-foreground">{t('extSection.aws.s3FormDesc')}</p>
      <S3SourceFields value={draft} onChange={change} />
      <div className="flex justify-end">
        <WorkButton
          working={saving}
          disabled={saving}
          onClick={() => (s3Settings(draft) ? void save() : toast.error(t('extSection.aws.s3FormEmpty')))}
        >
          {t(saving ? 'extSection.saving' : 'extSection.aws.sourceUpdate')}
        </WorkButton>
      </div>
    </div>
  );
}
