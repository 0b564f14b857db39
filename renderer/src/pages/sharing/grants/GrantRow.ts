import type { RbacAccess } from '#page/api/SharingService.ts';
import { labelled } from '#page/config/labelled.ts';
import { summarizeFilter } from '#page/api/summarizeFilter.ts';

/** A grant as a recipient or team lists it. */
export interface GrantRow extends Pick<
  RbacAccess,
  'id' | 'targetType' | 'targetTypeProp' | 'targetName' | 'targetId' | 'attributes'
> {
  source: 'direct' | 'team';
  /** The team through which the grant is held. */
  teamName?: string | undefined;
  /** It can be changed and revoked here. */
  editable: boolean;
}

/** Whether only a part of the account is shared. What a cost centre's grant holds is no filter. */
export const isNarrowed = ({ targetType, attributes }: Pick<GrantRow, 'targetType' | 'attributes'>) =>
  targetType === 'account' && summarizeFilter(attributes) !== null;

/** The conditions in one line. */
export const conditionText = ({ attributes }: Pick<GrantRow, 'attributes'>) =>
  (summarizeFilter(attributes) ?? []).map(({ key, values }) => labelled(key, values || '—')).join(' · ');

export const grantSearchText = ({ targetName, targetId, teamName }: GrantRow) =>
  [targetName, targetId, teamName].join(' ').toLowerCase();
