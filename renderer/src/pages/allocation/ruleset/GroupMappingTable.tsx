import { useTranslation } from 'react-i18next';
import {
  calcCoverageGMapping,
  type GroupMapping,
  hasCoverageInUMappingList,
  isRowMapping,
  uMappingCountInGMapping,
} from '#common/allocationMapping.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Badge } from '#page/components/Badge.tsx';
import { CoverageBadge } from './CoverageBadge.tsx';
import { UnitProportionDetail } from './UnitProportionDetail.tsx';

const cell = 'px-3 py-2.5 align-top';
const heading = 'px-3 py-1.5 text-[11px] font-medium text-muted-foreground uppercase';

const isBorne = (group: GroupMapping) => hasCoverageInUMappingList(group.unitMappingList) || isRowMapping(group);

/** Who bears each value by which an account is divided. */
export function GroupMappingTable({ groups: all }: { groups: readonly GroupMapping[] }) {
  const { t } = useTranslation('bills');
  const { isShared } = useGrant();
  // Whoever is shared a cost centre isn't told the names of what others bear. One's own costs may have none.
  const groups = isShared ? all.filter(group => group.groupKey || isBorne(group)) : all;
  return (
    <div className="shrink-0 overflow-x-auto rounded-card border border-border">
      <table className="w-full">
        <thead>
          <tr className="text-left">
            <th className={heading}>{t('allocation.groupValue')}</th>
            <th className={`${heading} w-28 text-right`}>{t('allocation.ratio')}</th>
            <th className={`${heading} w-[250px]`}>{t('allocation.mappingDetail')}</th>
          </tr>
        </thead>
        <tbody>
          {groups.length === 0 && (
            <tr className="border-t border-rule">
              <td colSpan={3} className="px-3 py-6 text-center text-muted-foreground">
                {t('allocation.noGroups')}
              </td>
            </tr>
          )}
          {groups.map((group, index) => (
            <tr key={`${group.groupKey} ${index}`} className="border-t border-rule">
              <td className={cell}>
                <div className="wrap-anywhere">{group.groupKey}</div>
                {group.groupKeyDesc && (
                  <div className="text-[11px] leading-4 wrap-anywhere text-muted-foreground">{group.groupKeyDesc}</div>
                )}
              </td>
              <td className={`${cell} text-right`}>
                {isBorne(group) ? (
                  <CoverageBadge coverage={calcCoverageGMapping(group)} />
                ) : (
                  <span className="text-muted-foreground">{'—'}</span>
                )}
              </td>
              <td className={cell}>
                <ReadonlyMappingCell group={group} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function ReadonlyMappingCell({ group }: { group: GroupMapping }) {
  const { t } = useTranslation('bills');
  if (!isRowMapping(group)) return <UnitProportionDetail shares={group.unitMappingList ?? []} />;
  return (
    <span className="flex items-center gap-2">
      <Badge variant="secondary" className="tnum">
        {uMappingCountInGMapping(group)}
      </Badge>
      <span className="border-l-2 border-success pl-2">{t('allocation.mappedByRow')}</span>
    </span>
  );
}
