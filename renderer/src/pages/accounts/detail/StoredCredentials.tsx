import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CredField, ProvAccount } from '#common/accountRecords.ts';
import { useCutTextTitle } from '#page/components/table/useCutTextTitle.ts';
import { credFieldLabel } from '#page/config/providers.ts';
import { FieldBox } from './FieldBox.tsx';
import { maskValue } from './maskValue.ts';

interface StoredCredentialsProps {
  account: ProvAccount;
  fields: readonly CredField[];
}

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value);

/** The account's credentials, masked where a look over the shoulder would be one too many, and its plain settings. */
export function StoredCredentials({ account: { type, credentials, ext }, fields }: StoredCredentialsProps) {
  const { t } = useTranslation('account');
  const cutText = useCutTextTitle();
  const [revealed, setRevealed] = useState<Record<string, boolean>>({});
  const stored = credentials ?? {};
  const settings = Object.entries(ext ?? {});
  if (fields.length === 0 && settings.length === 0) {
    return <p className="text-muted-foreground">{t('keySection.noCredentials')}</p>;
  }

  const isGcp = type === 'GCP';
  const isOci = type === 'OracleCloud';
  const names = [...fields.map(({ name }) => name), ...(isGcp ? ['dataProjectId'] : [])];
  const valueOf = (name: string): string => {
    if (name === 'key' && isGcp) return t('gcpSetup.configuredKey');
    if (name === 'key' && isOci) return t('ociSetup.imported');
    if (name === 'dataProjectId') return stored['dataProjectId'] || stored['projectId'] || '';
    const value = String(stored[name] ?? '');
    return isOci && name === 'keyPassword' ? maskValue(value) : value;
  };
  const canReveal = (name: string) => !isGcp && !(isOci && ['key', 'keyPassword'].includes(name));
  return (
    <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3" {...cutText}>
      {names.map(name => (
        <FieldBox
          key={name}
          label={name === 'dataProjectId' ? t('gcpSetup.dataProjectId') : credFieldLabel(name)}
          value={valueOf(name)}
          revealed={revealed[name] ?? false}
          onToggle={canReveal(name) ? () => setRevealed({ ...revealed, [name]: !revealed[name] }) : undefined}
        />
      ))}
      {settings.map(
        ([name, value]) => isPlain(value) && <FieldBox key={`ext ${name}`} label={name} value={String(value)} />,
      )}
    </div>
  );
}
