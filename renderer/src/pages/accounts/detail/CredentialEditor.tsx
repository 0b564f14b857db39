import { KeyRound } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CredField, ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { useSave } from '#page/components/useSave.ts';
import { CredentialFields } from '../credentials/CredentialFields.tsx';
import type { CredentialValues } from '../credentials/CredentialValues.ts';
import { buildGcpCredentials, createGcpUpdateDraft } from '../credentials/gcpCredentials.ts';
import { GcpCredentialFields } from '../credentials/GcpCredentialFields.tsx';
import { buildOciCredentials, createOciUpdateDraft } from '../credentials/ociCredentials.ts';
import { OciCredentialFields } from '../credentials/OciCredentialFields.tsx';
import { OpenAiAdminKeyHint } from '../credentials/OpenAiAdminKeyHint.tsx';
import { shownError } from '../credentials/shownError.ts';
import { ApiErrorAlert } from '../parts/ApiErrorAlert.tsx';
import { Section } from '../parts/Section.tsx';

interface CredentialEditorProps {
  account: ProvAccount;
  fields: readonly CredField[];
  onClose: () => void;
}

const GCP_REQUIRED = ['key', 'dataProjectId', 'datasetName', 'tableName'];

/** Secrets are never brought back into an input: they are entered anew. */
function firstDraft({ type, credentials }: ProvAccount, fields: readonly CredField[]): CredentialValues {
  if (type === 'GCP') return createGcpUpdateDraft(credentials ?? {});
  if (type === 'OracleCloud') return createOciUpdateDraft(credentials ?? {});
  return Object.fromEntries(fields.map(({ name }) => [name, '']));
}

function credentialOf(type: string, fields: readonly CredField[], values: CredentialValues): CredentialValues {
  if (type === 'GCP') return buildGcpCredentials(values);
  if (type === 'OracleCloud') return buildOciCredentials(values);
  const typed = fields.map(({ name }) => [name, (values[name] ?? '').trim()] as const);
  return Object.fromEntries(typed.filter(([, value]) => value));
}

/** Takes a whole new set of credentials for a stored account. */
export function CredentialEditor({ account, fields, onClose }: CredentialEditorProps) {
  const { t } = useTranslation('account');
  const { id, type } = account;
  const [values, setValues] = useState(() => firstDraft(account, fields));
  const [visible, setVisible] = useState<Record<string, boolean>>({});
  const [error, setError] = useState<Error | string>();

  const required = type === 'GCP' ? GCP_REQUIRED : fields.filter(field => field.required).map(field => field.name);
  const complete = required.every(name => values[name]?.trim());

  const { save, saving } = useSave(
    async () => AccountService.updateProvAccount(id, { credential: credentialOf(type, fields, values) }),
    {
      saved: t('keySection.saved'),
      failed(failure) {
        setError(shownError(failure, type) ?? t('keySection.saveFailed'));
        return null;
      },
    },
  );
  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    setError(undefined);
    if (await save()) onClose();
  };
  const inputs = { values, onChange: setValues, disabled: saving };
  return (
    <form noValidate onSubmit={event => void submit(event)} className="flex flex-col gap-3">
      {error && <ApiErrorAlert error={error} onDismiss={() => setError(undefined)} />}
      {type === 'OracleCloud' ? (
        <OciCredentialFields {...inputs} />
      ) : type === 'GCP' ? (
        <GcpCredentialFields {...inputs} preserveSource />
      ) : (
        <Section title={t('keySection.title')} icon={KeyRound}>
          {type === 'OpenAI' && <OpenAiAdminKeyHint />}
          <CredentialFields
            {...inputs}
            fields={fields}
            onChange={(name, value) => setValues({ ...values, [name]: value })}
            visibleFields={visible}
            onToggleVisibility={name => setVisible({ ...visible, [name]: !visible[name] })}
          />
        </Section>
      )}
      <div className="flex justify-end gap-2 py-1">
        <Button variant="outline" disabled={saving} onClick={onClose}>
          {t('common:action.cancel')}
        </Button>
        <Button type="submit" disabled={!complete || saving}>
          {t(saving ? 'keySection.saving' : 'keySection.saveCredentials')}
        </Button>
      </div>
    </form>
  );
}
