import { CircleCheck } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AwsExport } from '#page/api/AccountService.ts';
import { cn } from '#page/components/classNames.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { useCopy } from '#page/components/useCopy.ts';
import { useToast } from '#page/components/useToast.tsx';

const columns = tableColumns<AwsExport>();

interface ExportColumnsOptions {
  name: string;
  type: string;
  isChosen: (record: AwsExport) => boolean;
}

/** A mark at the chosen export, what it is called and what it holds. */
export function exportColumns({ name, type, isChosen }: ExportColumnsOptions): TableColumnDef<AwsExport>[] {
  return [
    columns.display({
      id: 'chosen',
      size: 32,
      cell: ({ row }) => isChosen(row.original) && <CircleCheck aria-hidden className="size-4 text-brand-ink" />,
    }),
    columns.accessor('name', {
      header: name,
      enableSorting: false,
      cell: ({ row: { original } }) => (
        <span className="flex min-w-0 flex-col items-start py-1.5">
          <CopyText text={original.name} />
          <CopyText text={original.arn} className="font-mono text-caption text-muted-foreground" />
        </span>
      ),
    }),
    columns.accessor('exportType', {
      header: type,
      enableSorting: false,
      size: 220,
      cell: ({ row: { original } }) => (
        <span className="flex flex-col">
          <span className="truncate">{original.exportType || <NoValue />}</span>
          <span className="truncate text-caption text-muted-foreground">{original.dataTable || <NoValue />}</span>
        </span>
      ),
    }),
  ];
}

function CopyText({ text, className }: { text: string; className?: string }) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const { copy } = useCopy();
  return (
    <button
      type="button"
      title={t('awsSource.clickToCopy')}
      className={cn('max-w-full truncate hover:underline', className)}
      onClick={() => text && void copy(text).then(done => done && toast.success(t('awsSource.copied')))}
    >
      {text || <NoValue />}
    </button>
  );
}
