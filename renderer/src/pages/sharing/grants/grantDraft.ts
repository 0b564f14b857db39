import { buildBillIncludes } from '#common/billFilters.ts';
import type { DimensionFilter } from '#common/billRecords.ts';
import type { GrantAttributes, GrantRequest, RbacAccess } from '#page/api/SharingService.ts';
import { storedDimensions, storedTag, summarizeFilter } from '#page/api/summarizeFilter.ts';

/** What an editor needs of a grant that exists. */
export type StoredGrant = Pick<RbacAccess, 'id' | 'targetType' | 'targetId' | 'attributes'>;

/** How much of an account is shared. */
export interface AccountScope {
  narrowed: boolean;
  /** Kept while `narrowed` is off, so that it can be turned on again. */
  dimensions: DimensionFilter[];
  tag: DimensionFilter | undefined;
}

export interface GrantDraft extends AccountScope {
  targetType: 'account' | 'unit';
  accountId: string;
  domainId: string;
  unitId: string;
  /** All cost centres of the organisation, also those to come. */
  allUnits: boolean;
}

export const scopeAttributes = ({ narrowed, dimensions, tag }: AccountScope): GrantAttributes =>
  narrowed ? buildBillIncludes(dimensions, tag) : {};

/** A filter without a condition would share everything. */
export const isScopeChosen = (scope: AccountScope) =>
  !scope.narrowed || summarizeFilter(scopeAttributes(scope)) !== null;

export function readAttrs(
  editing: Pick<StoredGrant, 'targetType' | 'attributes'> | undefined,
): Omit<GrantDraft, 'targetType' | 'accountId'> {
  if (editing?.targetType === 'unit') {
    const { domainId = '', unitId = '' } = (editing.attributes ?? {}) as { domainId?: string; unitId?: string };
    return { narrowed: false, dimensions: [], tag: undefined, domainId, unitId, allUnits: !unitId };
  }
  const dimensions = storedDimensions(editing?.attributes);
  const tag = storedTag(editing?.attributes);
  return { narrowed: dimensions.length > 0 || !!tag, dimensions, tag, domainId: '', unitId: '', allUnits: true };
}

export const draftOf = (editing: StoredGrant | undefined): GrantDraft => ({
  targetType: editing?.targetType ?? 'account',
  accountId: editing?.targetType === 'account' ? editing.targetId : '',
  ...readAttrs(editing),
});

/** What the draft grants; null until its target is chosen, and the part of it that is meant. */
export function grantOf(draft: GrantDraft): GrantRequest | null {
  const { targetType, accountId, domainId, allUnits } = draft;
  if (targetType === 'account') {
    if (!accountId || !isScopeChosen(draft)) return null;
    return { targetType, targetId: accountId, attributes: scopeAttributes(draft) };
  }
  const unitId = allUnits ? '' : draft.unitId;
  if (!domainId || (!allUnits && !unitId)) return null;
  return { targetType, targetId: unitId || domainId, attributes: { domainId, unitId } };
}
