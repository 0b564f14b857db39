import { Database } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useToast } from '#page/components/useToast.tsx';
import { buildAzureScope, lacksScopeId, readAzureScope } from '../credentials/azureScope.ts';
import { AzureScopeFields } from '../credentials/AzureScopeFields.tsx';
import { Section } from '../parts/Section.tsx';

/** Where the costs of a stored Azure account are read. */
export function AzureExtSection({ account: { id, ext } }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const [scope, setScope] = useKeyedState(ext, readAzureScope(ext));
  const [saving, setSaving] = useState(false);

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (lacksScopeId(scope)) return;
    setSaving(true);
    try {
      await AccountService.updateProvAccount(id, { ext: buildAzureScope(scope) });
      toast.success(t('extSection.saveSuccess'));
    } catch (error) {
      toast.error(errorMessage(error) || t('extSection.saveFailed'));
    }
    setSaving(false);
  };
  return (
    <form noValidate onSubmit={event => void save(event)}>
      <Section title={t('azureScope.title')} icon={Database}>
        <AzureScopeFields value={scope} onChange={setScope} disabled={saving} />
        <div className="flex justify-end">
          <Button type="submit" disabled={saving || lacksScopeId(scope)}>
            {t(saving ? 'extSection.saving' : 'extSection.save')}
          </Button>
        </div>
      </Section>
    </form>
  );
}
