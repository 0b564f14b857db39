import type { TFunction } from 'i18next';
import type { List } from '#common/billRecords.ts';
import type { ChipTone, FlagMeta } from './flags.ts';

export interface Verdict {
  label: string;
  tone: ChipTone;
}

/** What an opened resource says of itself: the same as its row in the list, which has it from the engine. */
export const verdictsOf = (t: TFunction<'resource'>, flags: List<string> | undefined, meta: FlagMeta): Verdict[] =>
  (flags ?? [])
    .filter(flag => Object.hasOwn(meta, flag))
    .map(flag => ({ label: t(meta[flag]!.labelKey), tone: meta[flag]!.tone }));
