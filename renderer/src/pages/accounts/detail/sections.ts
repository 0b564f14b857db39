import {
  CalendarClock,
  KeyRound,
  type LucideIcon,
  ShieldCheck,
  SlidersHorizontal,
  SquarePen,
  Trash2,
} from 'lucide-react';
import { providerHas } from '#common/providerFeatures.ts';

export type SectionId = 'info' | 'key' | 'perm' | 'ext' | 'cron' | 'delete';

export interface SectionDef {
  id: SectionId;
  /** Message key. */
  label: string;
  Icon: LucideIcon;
  danger?: boolean;
}

const SECTION_DEFS: readonly SectionDef[] = [
  { id: 'info', label: 'account:detail.sections.info', Icon: SquarePen },
  { id: 'key', label: 'account:detail.sections.key', Icon: KeyRound },
  { id: 'perm', label: 'account:detail.sections.permissions', Icon: ShieldCheck },
  { id: 'ext', label: 'account:detail.sections.ext', Icon: SlidersHorizontal },
  { id: 'cron', label: 'account:detail.sections.cron', Icon: CalendarClock },
  { id: 'delete', label: 'account:detail.sections.delete', Icon: Trash2, danger: true },
];

/** The sections of an account's page, by its provider type. */
export const sectionsOf = (type: string): readonly SectionDef[] =>
  SECTION_DEFS.filter(({ id }) => id !== 'ext' || providerHas('settings', type)).map(section =>
    section.id === 'ext' && type === 'AlibabaCloud'
      ? { ...section, label: 'account:detail.sections.kubernetes' }
      : section,
  );
