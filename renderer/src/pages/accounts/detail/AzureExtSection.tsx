import { Database } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { buildAzureScope, lacksScopeId, readAzureScope } from '../credentials/azureScope.ts';
import { AzureScopeFields } from '../credentials/AzureScopeFields.tsx';
import { Section } from '../parts/Section.tsx';

/** Where the costs of a stored Azure account are read. */
export function AzureExtSection({ account: { id, ext } }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  // Both entries belong together.
  const { draft, change } = useDraft(id, { scope: readAzureScope(ext) });
  const { scope } = draft;

  const { save, saving } = useSave(() => AccountService.updateProvAccount(id, { ext: buildAzureScope(scope) }), {
    saved: t('extSection.saveSuccess'),
    failed: t('extSection.saveFailed'),
  });
  return (
    <form
      noValidate
      onSubmit={event => {
        event.preventDefault();
        if (!lacksScopeId(scope)) void save();
      }}
    >
      <Section title={t('azureScope.title')} icon={Database}>
        <AzureScopeFields value={scope} onChange={next => change({ scope: next })} disabled={saving} />
        <div className="flex justify-end">
          <WorkButton working={saving} type="submit" disabled={saving || lacksScopeId(scope)}>
            {t(saving ? 'extSection.saving' : 'extSection.save')}
          </WorkButton>
        </div>
      </Section>
    </form>
  );
}
