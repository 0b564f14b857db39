import { useEffect } from 'react';
import { useRulesets } from '#page/api/useRulesets.ts';
import { BreakdownSelect } from './BreakdownSelect.tsx';
import { DomainSelect } from './DomainSelect.tsx';
import { usePanelSource } from './usePanelSource.ts';

const GROUP_BY_OPTIONS = ['total', 'unit', 'account', 'service'];

/** The bill of an organisation, allocated by its first ruleset. */
export function DBillsDataSource() {
  const { source, change } = usePanelSource();
  const { domainId = '', rulesetId, rbacAccessId } = source;
  const rulesets = useRulesets(domainId, rbacAccessId);
  const firstRuleset = rulesets.data?.data?.list?.[0]?.id;
  useEffect(() => {
    if (firstRuleset && firstRuleset !== rulesetId) change({ rulesetId: firstRuleset });
  });

  return (
    <>
      <DomainSelect
        domain={domainId ? { id: domainId, name: '', rbacAccessId } : null}
        rulesets={rulesets}
        onSelect={({ id, rbacAccessId: grant }) =>
          change({
            domainId: id,
            rulesetId: '',
            // What another grant was for can't be read with this one.
            ...(grant !== rbacAccessId && { rbacAccessId: grant, accountId: '', uniqId: '' }),
          })
        }
      />
      <BreakdownSelect options={GROUP_BY_OPTIONS} />
    </>
  );
}
