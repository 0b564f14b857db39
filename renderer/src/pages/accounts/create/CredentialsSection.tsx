import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CloudflareSourceFields } from '../credentials/CloudflareSourceFields.tsx';
import { CredentialFields } from '../credentials/CredentialFields.tsx';
import type { CredentialValues } from '../credentials/CredentialValues.ts';
import { GcpCredentialFields } from '../credentials/GcpCredentialFields.tsx';
import { OciCredentialFields } from '../credentials/OciCredentialFields.tsx';
import { OpenAiAdminKeyHint } from '../credentials/OpenAiAdminKeyHint.tsx';
import { Section } from '../parts/Section.tsx';
import type { NewAccountFieldsProps } from './NewAccountFields.tsx';

/** Exactly the credentials that the provider needs. */
export function CredentialsSection({ def, draft, onChange, submitting }: NewAccountFieldsProps) {
  const { t } = useTranslation('account');
  const [visibleFields, setVisibleFields] = useState<Record<string, boolean>>({});
  const { name: type, credFields } = def;
  const values = draft.credential;
  const replaceAll = { values, onChange: (credential: CredentialValues) => onChange({ credential }) };

  if (type === 'OracleCloud' || type === 'GCP') {
    const Fields = type === 'GCP' ? GcpCredentialFields : OciCredentialFields;
    return <Fields {...replaceAll} disabled={submitting} />;
  }
  if (credFields.length === 0) return null;

  const inputs = {
    values,
    onChange: (name: string, value: string) => onChange({ credential: { ...values, [name]: value } }),
    visibleFields,
    onToggleVisibility: (name: string) => setVisibleFields({ ...visibleFields, [name]: !visibleFields[name] }),
    disabled: submitting,
  };
  const globalKey = draft.cloudflare.authMode === 'global-key';
  return (
    <Section title={t('addModal.sectionCredentials')} icon={KeyRound}>
      {type === 'OpenAI' && <OpenAiAdminKeyHint />}
      {type === 'Cloudflare' ? (
        <>
          <CloudflareSourceFields
            value={draft.cloudflare}
            disabled={submitting}
            onChange={cloudflare => {
              if (cloudflare.authMode === draft.cloudflare.authMode) return onChange({ cloudflare });
              // The token is of the other kind.
              setVisibleFields({});
              onChange({ cloudflare, credential: { ...values, token: '' } });
            }}
          />
          <CredentialFields
            {...inputs}
            fields={credFields
              .filter(({ name }) => name !== 'email' || globalKey)
              .map(field => (field.name === 'email' ? { ...field, required: true } : field))}
            labels={{ token: globalKey ? 'Global API Key' : 'API Token' }}
            inputTypes={{ email: 'email', token: 'password' }}
          />
        </>
      ) : (
        <CredentialFields {...inputs} fields={credFields} />
      )}
    </Section>
  );
}
