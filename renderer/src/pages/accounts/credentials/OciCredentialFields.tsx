import { CircleCheck, ClipboardPaste, KeyRound, Trash2, Upload } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { Section } from '../parts/Section.tsx';
import type { CredentialValues } from './CredentialValues.ts';
import { KeyDropZone } from './KeyDropZone.tsx';
import { KeyField } from './KeyField.tsx';
import { OCI_FIELDS, parseOciConfig, parseOciPrivateKey } from './ociCredentials.ts';
import { OciPasteDialog, type OciPasteKind } from './OciPasteDialog.tsx';
import { useKeyImport } from './useKeyImport.ts';
import { useLatestValues } from './useLatestValues.ts';

interface OciCredentialFieldsProps {
  values: CredentialValues;
  onChange: (next: CredentialValues) => void;
  disabled?: boolean;
}

const PEM_FILE = { ending: '.pem', maxBytes: 64 * 1024 };

/** Identity and private key of an OracleCloud account. */
export function OciCredentialFields({ values, onChange, disabled = false }: OciCredentialFieldsProps) {
  const { t } = useTranslation('account');
  const { merge } = useLatestValues(values, onChange);
  const { importFile, supersede } = useKeyImport(PEM_FILE);
  const [pasting, setPasting] = useState<OciPasteKind | null>(null);
  const [fileError, setFileError] = useState('');
  const chooser = useRef<HTMLInputElement>(null);
  const chooserId = useId();
  const key = values['key'] ?? '';

  // A passphrase belongs to one key.
  const takeKey = (text: string) => {
    merge({ key: parseOciPrivateKey(text), keyPassword: '' });
    setFileError('');
  };
  const refuseFile = (code: string) =>
    setFileError(
      t(code === 'wrongFile' ? 'ociSetup.pemOnly' : code === 'tooLarge' ? 'ociSetup.tooLarge' : 'ociSetup.invalidKey'),
    );
  const openDialog = (kind: OciPasteKind) => {
    supersede();
    setPasting(kind);
  };
  const importText = (kind: OciPasteKind, text: string) => {
    if (kind === 'key') takeKey(text);
    else merge(parseOciConfig(text));
    supersede();
    setFileError('');
    setPasting(null);
  };

  return (
    <Section
      title={t('ociSetup.title')}
      icon={KeyRound}
      action={
        <Button variant="outline" size="sm" disabled={disabled} onClick={() => openDialog('config')}>
          <ClipboardPaste aria-hidden />
          {t('ociSetup.pasteConfig')}
        </Button>
      }
    >
      <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
        {OCI_FIELDS.map(field => (
          <KeyField
            key={field}
            label={t(`ociSetup.${field}`)}
            required
            disabled={disabled}
            value={values[field] ?? ''}
            onChange={text => merge({ [field]: text })}
          />
        ))}
      </div>

      <div>
        <FieldLabel required htmlFor={chooserId}>
          {t('ociSetup.privateKey')}
        </FieldLabel>
        <KeyDropZone
          id={chooserId}
          accept={PEM_FILE.ending}
          label={t('ociSetup.privateKey')}
          disabled={disabled}
          chooser={chooser}
          onFiles={files => void importFile(files, takeKey, refuseFile)}
        >
          {key ? (
            <span className="flex flex-1 items-center gap-2">
              <CircleCheck aria-hidden className="size-4 shrink-0 text-success" />
              {t('ociSetup.imported')}
            </span>
          ) : (
            <span className="flex flex-1 items-center gap-2 text-muted-foreground">
              <KeyRound aria-hidden className="size-4 shrink-0" />
              {t('ociSetup.drop')}
            </span>
          )}
          <span className="flex flex-wrap gap-2">
            <Button variant="outline" size="sm" disabled={disabled} onClick={() => chooser.current?.click()}>
              <Upload aria-hidden />
              {t(key ? 'ociSetup.replace' : 'ociSetup.upload')}
            </Button>
            <Button variant="outline" size="sm" disabled={disabled} onClick={() => openDialog('key')}>
              <ClipboardPaste aria-hidden />
              {t('ociSetup.pasteKey')}
            </Button>
            {key && (
              <Button
                variant="ghost"
                size="sm"
                disabled={disabled}
                onClick={() => {
                  supersede();
                  merge({ key: '', keyPassword: '' });
                  setFileError('');
                }}
              >
                <Trash2 aria-hidden />
                {t('ociSetup.remove')}
              </Button>
            )}
          </span>
        </KeyDropZone>
        {fileError && <FailureText className="mt-1.5">{fileError}</FailureText>}
      </div>

      <KeyField
        label={t('ociSetup.password')}
        type="password"
        autoComplete="new-password"
        disabled={disabled}
        value={values['keyPassword'] ?? ''}
        onChange={text => merge({ keyPassword: text })}
        className="sm:max-w-[calc(50%-8px)]"
      />

      <OciPasteDialog kind={pasting} disabled={disabled} onImport={importText} onClose={() => setPasting(null)} />
    </Section>
  );
}
