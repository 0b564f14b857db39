import { useTranslation } from 'react-i18next';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { NoneYet } from '#page/components/NoneYet.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { targetOption } from '#page/components/targetOption.tsx';
import { GrantedLabel, ownerOf } from './GrantedLabel.tsx';
import { PickerField } from '#page/components/PickerField.tsx';

export interface DomainOption {
  id: string;
  name: string;
  /** "" for the user's own. */
  rbacAccessId: string;
}

interface DomainSelectProps {
  domain: DomainOption | null;
  rulesets: AsyncData<unknown>;
  onSelect: (domain: DomainOption) => void;
}

/** One organisation that several grants lead to is there once for each. */
const domainValueOf = ({ id, rbacAccessId }: DomainOption) => (rbacAccessId ? `${id}::${rbacAccessId}` : id);

/** The user's own organisations and those shared as a whole. */
export function DomainSelect({ domain, rulesets, onSelect }: DomainSelectProps) {
  const { t } = useTranslation('bills');
  const own = useOwnDomains();
  const shared = useSharedTargets();
  const entries = [
    ...(own.data ?? []).map(({ id, name }) => ({ domain: { id, name, rbacAccessId: '' }, grant: undefined })),
    ...sharedScopes(shared.data?.data)
      .units.filter(({ id }) => !id)
      .map(grant => ({
        domain: {
          id: grant.domainId,
          name: grant.domainName || grant.domainId,
          rbacAccessId: grant.rbacAccessId,
        },
        grant,
      })),
  ];
  const options = entries.map(({ domain: entry, grant }) => {
    const mark = <ScopeAvatar name={entry.name} size="sm" />;
    const option = targetOption(entry.id, entry.name, mark, grant && ownerOf(grant));
    const label = <GrantedLabel label={option.label} grant={grant} />;
    return { ...option, value: domainValueOf(entry), label, triggerLabel: entry.name };
  });
  return (
    <PickerField label={t('dashboard.domain.domain')} reads={[own, shared, rulesets]}>
      <SearchableSelect
        ariaLabel={t('dashboard.domain.domain')}
        value={domain && domainValueOf(domain)}
        options={options}
        placeholder={t('dashboard.domain.selectDomain')}
        searchPlaceholder={t('table.search')}
        none={<NoneYet of="domains" />}
        menuMinWidth={320}
        onChange={value => {
          const chosen = entries.find(entry => domainValueOf(entry.domain) === value);
          if (chosen) onSelect(chosen.domain);
        }}
      />
    </PickerField>
  );
}
