import { Database, Layers, type LucideIcon, MapPin, SquarePen } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProviderDef } from '#common/accountRecords.ts';
import { Input } from '#page/components/Input.tsx';
import { Select } from '#page/components/Select.tsx';
import { locationLabel } from '#page/config/providers.ts';
import { AwsSourceSection } from '../awsSource/AwsSourceSection.tsx';
import { AzureScopeFields } from '../credentials/AzureScopeFields.tsx';
import { accountGroupLabel } from '../parts/accountGroupLabel.ts';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { groupOptions } from '../parts/groupOptions.ts';
import { Section } from '../parts/Section.tsx';
import type { AccountDraft, DraftChanges } from './accountDraft.ts';
import { CredentialsSection } from './CredentialsSection.tsx';

export interface NewAccountFieldsProps {
  def: ProviderDef;
  draft: AccountDraft;
  onChange: (changes: DraftChanges) => void;
  /** While the account is being created; only what its credentials are made of is held still. */
  submitting: boolean;
}

/** All inputs of a new account. */
export function NewAccountFields(props: NewAccountFieldsProps) {
  const { t } = useTranslation('account');
  const { def, draft, onChange, submitting } = props;
  const ids = { name: useId(), desc: useId() };
  return (
    <>
      <Section title={t('addModal.sectionBasic')} icon={SquarePen}>
        <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
          <div>
            <FieldLabel htmlFor={ids.name} required>
              {t('addModal.accountName')}
            </FieldLabel>
            <Input
              id={ids.name}
              required
              value={draft.name}
              onChange={event => onChange({ name: event.target.value })}
            />
          </div>
          <div>
            <FieldLabel htmlFor={ids.desc}>{t('addModal.descriptionOptional')}</FieldLabel>
            <Input id={ids.desc} value={draft.desc} onChange={event => onChange({ desc: event.target.value })} />
          </div>
        </div>
      </Section>
      {/* A Google Cloud account's region is that of its billing table. */}
      {def.name !== 'GCP' && (
        <ChoiceSection
          title={t('addModal.sectionRegion')}
          icon={MapPin}
          value={draft.location}
          options={(def.location ?? []).map(({ name }) => ({ value: name, label: locationLabel(name) }))}
          onChange={location => onChange({ location })}
        />
      )}
      <CredentialsSection {...props} />
      <ChoiceSection
        title={t('addModal.sectionGroupBy')}
        icon={Layers}
        value={draft.defaultGroupBy}
        options={groupOptions(def).map(group => ({ value: group, label: accountGroupLabel(group) }))}
        onChange={defaultGroupBy => onChange({ defaultGroupBy })}
      />
      {def.name === 'AWS' && (
        <Section title={t('awsSource.sectionTitle')} icon={Database}>
          <AwsSourceSection
            login={{
              providerType: def.name,
              accessKey: draft.credential['accessKey'] ?? '',
              secretKey: draft.credential['secretKey'] ?? '',
              location: draft.location,
            }}
            value={draft.aws}
            onChange={aws => onChange({ aws })}
          />
        </Section>
      )}
      {def.name === 'Azure' && (
        <Section title={t('azureScope.title')} icon={Database}>
          <AzureScopeFields value={draft.azure} onChange={azure => onChange({ azure })} disabled={submitting} />
        </Section>
      )}
    </>
  );
}

interface ChoiceSectionProps {
  title: string;
  icon: LucideIcon;
  value: string;
  options: { value: string; label: string }[];
  onChange: (value: string) => void;
}

/** One choice in a card of its own; nothing where there is none. */
function ChoiceSection({ title, icon, ...select }: ChoiceSectionProps) {
  if (select.options.length === 0) return null;
  return (
    <Section title={title} icon={icon}>
      <Select ariaLabel={title} className="sm:max-w-80" {...select} />
    </Section>
  );
}
