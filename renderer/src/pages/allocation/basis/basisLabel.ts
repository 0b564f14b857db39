import type { TFunction } from 'i18next';
import { Boxes, LayoutGrid, type LucideIcon, Tag, Tags } from 'lucide-react';
import type { AllocationBasis, BoundAccount } from '#page/api/AllocationService.ts';

interface Basis {
  Icon: LucideIcon;
  title: string;
  /** With the key, for those that have one. */
  titleOf?: string;
}

export const BASES: Record<AllocationBasis, Basis> = {
  dim: { Icon: LayoutGrid, title: 'allocation.byDimension' },
  tag: { Icon: Tag, title: 'allocation.edit.basisTag', titleOf: 'allocation.edit.basisTagOf' },
  vtag: { Icon: Tags, title: 'allocation.edit.basisVtag', titleOf: 'allocation.edit.basisVtagOf' },
  resource: { Icon: Boxes, title: 'allocation.byResource' },
};

/** What an account is divided by; whatever isn't known is a division by dimension. */
export const basisOf = ({ mode }: Pick<BoundAccount, 'mode'>): AllocationBasis =>
  mode && Object.hasOwn(BASES, mode) ? mode : 'dim';

/** One text for all that an account is divided by. */
export const basisKey = (account: Pick<BoundAccount, 'mode' | 'key'>): string =>
  `${basisOf(account)}::${account.key ?? ''}`;

export function basisLabel(t: TFunction<'bills'>, account: Pick<BoundAccount, 'mode' | 'key'>): string {
  const { title, titleOf } = BASES[basisOf(account)];
  return titleOf ? t(titleOf, { key: account.key ?? '' }) : t(title);
}

/** Keys that a platform sets itself. */
export const isSystemTag = (key: string) =>
  key.includes('/') || /^(acs:|aliyun|ack\.|k8s\.|kubernetes\.|aws:|goog-)/i.test(key);
