import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useRulesets } from '#page/api/useRulesets.ts';
import { Select } from '#page/components/Select.tsx';
import { BreakdownSelect } from './BreakdownSelect.tsx';
import { BREAKDOWNS } from './ofKind.ts';
import { PickerField } from '#page/components/PickerField.tsx';
import { usePanelSource } from './usePanelSource.ts';

/** The bill of an organisation, allocated by its first ruleset. */
export function DBillsDataSource() {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  const { domainId = '', rulesetId, rbacAccessId } = source;
  const domains = useOwnDomains();
  const rulesets = useRulesets(domainId, rbacAccessId);
  const firstRuleset = rulesets.data?.data?.list?.[0]?.id;
  useEffect(() => {
    if (firstRuleset && firstRuleset !== rulesetId) change({ rulesetId: firstRuleset });
  });

  const choose = (id: string) =>
    change({
      domainId: id,
      rulesetId: '',
      // Only the user's own are offered. What the grant was for can't be read without it.
      ...(rbacAccessId && { rbacAccessId: '', accountId: '', uniqId: '' }),
    });
  return (
    <>
      <PickerField label={t('dashboard.domain.domain')} reads={[domains, rulesets]}>
        <Select
          ariaLabel={t('dashboard.domain.domain')}
          value={domainId}
          options={(domains.data ?? []).map(({ id, name }) => ({ value: id, label: name }))}
          placeholder={t('dashboard.domain.selectDomain')}
          onChange={choose}
        />
      </PickerField>
      <BreakdownSelect options={BREAKDOWNS.dBills} />
    </>
  );
}
