import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CredField, ProvAccount, ProviderDef } from '#common/accountRecords.ts';
import { Button } from '#page/components/Button.tsx';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { ReadFailure } from '../parts/ReadFailure.tsx';
import { Section } from '../parts/Section.tsx';
import { CredentialEditor } from './CredentialEditor.tsx';
import { StoredCredentials } from './StoredCredentials.tsx';

interface AccountKeySectionProps {
  account: ProvAccount;
  /** Their entry for the account's type names the credential fields. */
  providerDefs: AsyncData<ProviderDef[]>;
}

/** What is stored of the credentials, and a way to enter them anew. */
export function AccountKeySection({ account, providerDefs }: AccountKeySectionProps) {
  const { t } = useTranslation('account');
  const [editing, setEditing] = useState(false);
  const { data: defs, error, refresh } = providerDefs;
  const fields: readonly CredField[] = defs?.find(({ name }) => name === account.type)?.credFields ?? [];

  if (editing) return <CredentialEditor account={account} fields={fields} onClose={() => setEditing(false)} />;
  const update = (
    <Button variant="outline" size="sm" onClick={() => setEditing(true)}>
      {t('keySection.refill')}
    </Button>
  );
  return (
    <Section title={t('keySection.title')} icon={KeyRound} action={fields.length > 0 && update}>
      {defs ? (
        <StoredCredentials account={account} fields={fields} />
      ) : error ? (
        <ReadFailure variant="inline" error={error} onRetry={refresh} />
      ) : (
        <p aria-busy className="text-muted-foreground">
          {t('common:state.loading')}
        </p>
      )}
    </Section>
  );
}
