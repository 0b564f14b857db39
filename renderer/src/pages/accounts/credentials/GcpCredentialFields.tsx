import { CircleCheck, ClipboardPaste, Database, FileUp, Info, KeyRound } from 'lucide-react';
import { type ClipboardEvent, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Alert, AlertDescription } from '#page/components/Alert.tsx';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Textarea } from '#page/components/Textarea.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { Section } from '../parts/Section.tsx';
import type { CredentialValues } from './CredentialValues.ts';
import { parseGcpKey, parseGcpTablePath } from './gcpCredentials.ts';
import { KeyDropZone } from './KeyDropZone.tsx';
import { KeyField } from './KeyField.tsx';
import { useKeyImport } from './useKeyImport.ts';
import { useLatestValues } from './useLatestValues.ts';

interface GcpCredentialFieldsProps {
  values: CredentialValues;
  onChange: (next: CredentialValues) => void;
  disabled?: boolean;
  /** A new key leaves the billing project alone, even where it is the old key's. */
  preserveSource?: boolean;
}

/** Key and billing table of a Google Cloud account. */
export function GcpCredentialFields({
  values,
  onChange,
  disabled = false,
  preserveSource = false,
}: GcpCredentialFieldsProps) {
  const { t } = useTranslation('account');
  const { latest, merge } = useLatestValues(values, onChange);

  const takeKey = (text: string) => {
    const key = parseGcpKey(text);
    const { projectId = '', dataProjectId = '' } = latest.current;
    const followsKey = !dataProjectId || (!preserveSource && dataProjectId === projectId);
    merge({ ...key, dataProjectId: followsKey ? key.projectId : dataProjectId });
  };
  const splitPath = (text: string): boolean => {
    const path = parseGcpTablePath(text);
    if (path) merge(path);
    return path !== undefined;
  };
  const field = (name: 'dataProjectId' | 'datasetName' | 'tableName') => ({
    label: t(`gcpSetup.${name}`),
    required: true,
    disabled,
    value: values[name] ?? '',
    onChange: (text: string) => merge({ [name]: text }),
  });
  return (
    <>
      <Section title={t('gcpSetup.credentials')} icon={KeyRound}>
        <GcpKeyInput
          values={values}
          disabled={disabled}
          onText={takeKey}
          onReplace={() => merge({ key: '', serviceAccount: '' })}
        />
      </Section>

      <Section title={t('gcpSetup.source')} icon={Database}>
        <p className="text-muted-foreground">{t('gcpSetup.sourceHint')}</p>
        <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
          <KeyField {...field('dataProjectId')} placeholder="billing-project" />
          <KeyField {...field('datasetName')} placeholder="billing_data" />
          <KeyField
            {...field('tableName')}
            placeholder="gcp_billing_export_resource_v1_XXXXXX_XXXXXX_XXXXXX"
            className="sm:col-span-2"
            onPaste={(event: ClipboardEvent) => {
              if (splitPath(event.clipboardData.getData('text'))) event.preventDefault();
            }}
            onBlur={event => splitPath(event.target.value)}
          />
        </div>
        <p className="text-caption text-muted-foreground">{t('gcpSetup.tablePathHint')}</p>
        <Alert variant="info">
          <Info aria-hidden />
          <AlertDescription>{t('gcpSetup.exportDelay')}</AlertDescription>
        </Alert>
      </Section>
    </>
  );
}

const JSON_FILE = { ending: '.json', maxBytes: 1024 * 1024 };

const FILE_PROBLEMS: Record<string, string> = {
  wrongFile: 'jsonFileOnly',
  tooLarge: 'fileTooLarge',
  unreadable: 'readFailed',
};

interface GcpKeyInputProps {
  values: CredentialValues;
  disabled: boolean;
  /** Throws a code that `gcpSetup` has a text for. */
  onText: (text: string) => void;
  onReplace: () => void;
}

function GcpKeyInput({ values, disabled, onText, onReplace }: GcpKeyInputProps) {
  const { t } = useTranslation('account');
  const { importFile, supersede } = useKeyImport(JSON_FILE);
  const [pasting, setPasting] = useState(false);
  const [pasted, setPasted] = useState('');
  const [fileName, setFileName] = useState('');
  const [error, setError] = useState('');
  const chooser = useRef<HTMLInputElement>(null);
  const pasteId = useId();

  const startAfresh = (name: string) => {
    setFileName(name);
    setPasted('');
    setPasting(false);
    setError('');
  };
  const take = (text: string, name: string) => {
    onText(text);
    startAfresh(name);
  };
  const refuse = (code: string) => setError(t(`gcpSetup.${FILE_PROBLEMS[code] ?? code}`));
  const usePasted = () => {
    supersede();
    try {
      take(pasted, '');
    } catch (failure) {
      refuse((failure as Error).message);
    }
  };

  if (values['key']) {
    return (
      <div className="flex flex-wrap items-start justify-between gap-3 rounded-card border border-border px-4 py-3">
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-2">
            <CircleCheck aria-hidden className="size-4 shrink-0 text-success" />
            <span className="min-w-0 truncate">
              {`${fileName || t('gcpSetup.pastedKey')} · ${t('gcpSetup.recognized')}`}
            </span>
          </div>
          <dl className="mt-2 grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1 text-caption">
            <dt className="text-muted-foreground">{t('gcpSetup.serviceAccount')}</dt>
            <dd className="font-mono wrap-anywhere select-text">{values['serviceAccount']}</dd>
            <dt className="text-muted-foreground">{t('gcpSetup.keyProject')}</dt>
            <dd className="font-mono wrap-anywhere select-text">{values['projectId']}</dd>
          </dl>
        </div>
        <Button
          variant="outline"
          size="sm"
          disabled={disabled}
          onClick={() => {
            supersede();
            onReplace();
            startAfresh('');
          }}
        >
          {t('gcpSetup.replaceKey')}
        </Button>
      </div>
    );
  }
  return (
    <div className="flex flex-col gap-3">
      <KeyDropZone
        accept=".json,application/json"
        label={t('gcpSetup.credentials')}
        disabled={disabled}
        chooser={chooser}
        onFiles={files => void importFile(files, take, refuse)}
      >
        <span className="flex flex-1 items-center gap-2 text-muted-foreground">
          <KeyRound aria-hidden className="size-4 shrink-0" />
          {t('gcpSetup.dropFile')}
        </span>
        <span className="flex flex-wrap gap-2">
          <Button variant="outline" size="sm" disabled={disabled} onClick={() => chooser.current?.click()}>
            <FileUp aria-hidden />
            {t('gcpSetup.chooseFile')}
          </Button>
          <Button
            variant="outline"
            size="sm"
            disabled={disabled}
            aria-expanded={pasting}
            onClick={() => {
              setPasting(!pasting);
              setError('');
            }}
          >
            <ClipboardPaste aria-hidden />
            {t('gcpSetup.pasteJson')}
          </Button>
        </span>
      </KeyDropZone>
      {pasting && (
        <div className="flex flex-col items-start gap-2">
          <FieldLabel htmlFor={pasteId} className="mb-0">
            {t('gcpSetup.pasteJson')}
          </FieldLabel>
          <Textarea
            // It was opened to be pasted into.
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus
            id={pasteId}
            rows={6}
            spellCheck={false}
            disabled={disabled}
            placeholder={'{\n  "type": "service_account",'}
            value={pasted}
            onChange={event => setPasted(event.target.value)}
            className="resize-y font-mono text-caption"
          />
          <Button variant="outline" size="sm" disabled={disabled || !pasted.trim()} onClick={usePasted}>
            {t('gcpSetup.useKey')}
          </Button>
        </div>
      )}
      {error && <FailureText>{error}</FailureText>}
    </div>
  );
}
