import type { Domain } from '#page/api/organisationCalls.ts';
import { readAttrs } from './grantDraft.ts';
import type { GrantRow } from './GrantRow.ts';

/** Each of several organisations may have its "Cardiology": whoever revokes one must see whose it is. */
export function withOrganisations(
  rows: readonly GrantRow[],
  domains: readonly Pick<Domain, 'id' | 'name'>[],
): GrantRow[] {
  return rows.map(row => {
    const { domainId, allUnits } = readAttrs(row);
    const organisation = domains.length > 1 && !allUnits && domains.find(({ id }) => id === domainId);
    return organisation ? { ...row, targetName: `${row.targetName || row.targetId} · ${organisation.name}` } : row;
  });
}
