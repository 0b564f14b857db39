import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountService, type AwsExport } from '#page/api/AccountService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Alert, AlertDescription } from '#page/components/Alert.tsx';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import type { AwsLogin } from './AwsSourceSection.tsx';
import { exportColumns } from './exportColumns.tsx';

interface ExportPickerProps {
  login: AwsLogin;
  chosen: string;
  onPick: (record: AwsExport) => void;
  onClose: () => void;
}

/** The exports that the typed keys can see, read anew at every opening. */
export function ExportPicker({ login: { providerType, ...payload }, chosen, onPick, onClose }: ExportPickerProps) {
  const { t } = useTranslation('account');
  const exports = useAsyncData(
    async () => {
      const answer = await AccountService.provActionAwsListExport({
        provider: providerType,
        action: 'LIST_EXPORTS',
        payload,
      });
      return answer.data?.data ?? [];
    },
    [providerType, payload],
    { gcTime: 0 },
  );
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent aria-describedby={undefined} className="max-w-3xl">
        <DialogHeader>
          <DialogTitle>{t('awsSource.dataExportSelect')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="max-h-[50vh] p-0">
          {exports.loading ? (
            <LoadingState label={t('awsSource.saving')} />
          ) : exports.error ? (
            <Alert variant="warning" className="m-4 w-auto">
              <AlertDescription>{exports.error}</AlertDescription>
            </Alert>
          ) : exports.data?.length ? (
            <ExportTable records={exports.data} chosen={chosen} onPick={onPick} />
          ) : (
            <StatePanel variant="inline" title={t('awsSource.noExports')} className="min-h-24 justify-center" />
          )}
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={onClose}>
            {t('common:action.cancel')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

interface ExportTableProps extends Pick<ExportPickerProps, 'chosen' | 'onPick'> {
  records: AwsExport[];
}

function ExportTable({ records, chosen, onPick }: ExportTableProps) {
  const { t } = useTranslation('account');
  const columns = useMemo(
    () =>
      exportColumns({ name: t('awsSource.name'), type: t('awsSource.type'), isChosen: ({ arn }) => arn === chosen }),
    [t, chosen],
  );
  const table = useTableModel({
    data: records,
    columns,
    getRowId: ({ arn }, index) => arn || String(index),
    // The dialog scrolls.
    initialState: { pagination: { pageIndex: 0, pageSize: records.length } },
  });
  return <DataTable table={table} onRowClick={({ original }) => onPick(original)} />;
}
