import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountService, type AwsExport } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { Input } from '#page/components/Input.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import { type AwsSource, COST_EXPLORER, resolvedExport } from './awsExports.ts';
import { ExportPicker } from './ExportPicker.tsx';
import { S3SourceFields } from './S3SourceFields.tsx';
import { SourceModes } from './SourceModes.tsx';

export interface AwsLogin {
  providerType: string;
  /** As typed. */
  accessKey: string;
  secretKey: string;
  location: string;
}

interface AwsSourceSectionProps {
  login: AwsLogin;
  value: AwsSource;
  onChange: (next: Partial<AwsSource>) => void;
}

/** Where a new AWS account's costs are read. */
export function AwsSourceSection({ login, value, onChange }: AwsSourceSectionProps) {
  const { t } = useTranslation('account');
  const { mode, selected } = value;
  return (
    <>
      <SourceModes value={mode} onChange={next => onChange({ mode: next })} />
      {mode === 'list' && <ExportChoice login={login} value={value} onChange={onChange} />}
      {mode === 'arn' && <ArnChoice login={login} value={value} onChange={onChange} />}
      {mode === 's3' ? (
        <div className="flex flex-col gap-3">
          <p className="text-caption text-muted-foreground">{t('awsSource.s3FormDesc')}</p>
          <S3SourceFields value={value.s3} onChange={s3 => onChange({ s3 })} />
        </div>
      ) : (
        <SelectedExport record={selected} />
      )}
    </>
  );
}

function ExportChoice({ login, value, onChange }: AwsSourceSectionProps) {
  const { t } = useTranslation('account');
  const [open, setOpen] = useState(false);
  return (
    <>
      <span title={t('awsSource.credFirst')} className="self-start">
        <Button variant="outline" disabled={!login.accessKey || !login.secretKey} onClick={() => setOpen(true)}>
          {t('awsSource.dataExportSelect')}
        </Button>
      </span>
      {open && (
        <ExportPicker
          login={login}
          chosen={value.selected.arn}
          onClose={() => setOpen(false)}
          onPick={selected => {
            onChange({ selected });
            setOpen(false);
          }}
        />
      )}
    </>
  );
}

function ArnChoice({ login: { providerType, ...login }, value, onChange }: AwsSourceSectionProps) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const exportArn = value.arn.trim();
  const { save: resolve, saving: resolving } = useSave(
    async () => {
      const payload = { ...login, exportArn };
      const action = { provider: providerType, action: 'RESOLVE_EXPORT', payload } as const;
      const answer = await AccountService.provActionAwsResolveExport(action);
      onChange({ selected: resolvedExport(answer, t('awsSource.manualArnFailed')) });
    },
    { saved: t('awsSource.manualArnSuccess'), failed: t('awsSource.manualArnFailed') },
  );
  const onResolveArn = () => {
    if (exportArn && login.accessKey && login.secretKey) void resolve();
    else toast.error(t('awsSource.manualArnEmpty'));
  };
  return (
    <div className="flex flex-col gap-2">
      <p className="text-caption text-muted-foreground">{t('awsSource.manualArnDesc')}</p>
      <div className="flex gap-2">
        <Input
          aria-label={t('awsSource.sourceModeArn')}
          className="min-w-0 flex-1 font-mono"
          spellCheck={false}
          placeholder={t('awsSource.manualArnPlaceholder')}
          value={value.arn}
          onChange={event => onChange({ arn: event.target.value })}
        />
        <Button variant="outline" disabled={resolving} onClick={onResolveArn}>
          {t(resolving ? 'awsSource.saving' : 'awsSource.manualArnVerify')}
        </Button>
      </div>
    </div>
  );
}

// AWS's own words, in every language.
const NAME = 'Name';
const ARN = 'ARN';

function SelectedExport({ record }: { record: AwsExport }) {
  const { t } = useTranslation('account');
  if (record === COST_EXPLORER) return <p>{record.name}</p>;
  const rows = [
    [NAME, record.name],
    [ARN, record.arn],
    [t('awsSource.type'), record.exportType],
    [t('awsSource.dataTable'), record.dataTable],
  ];
  return (
    <div className="rounded-control bg-foreground/4 px-3 py-2">
      <div className="mb-1 text-caption text-muted-foreground">{t('awsSource.selectedExport')}</div>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-0.5">
        {rows.map(([label, text]) => (
          <div key={label} className="contents">
            <dt className="text-muted-foreground">{label}</dt>
            <dd title={text} className="truncate select-text">
              {text || <NoValue />}
            </dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
