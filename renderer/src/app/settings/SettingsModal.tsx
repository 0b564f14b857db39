/*
 * Shows the settings as a dialog with a navigation beside the section that is chosen. GROUPS gives
 * the order and the dividers, SECTIONS the label and icon, and Section turns the chosen id into
 * its component. The id lives in SettingsSections, inside the dialog's content, and changes by a
 * click or by a signal that the updates are wanted. onClose is handed down as far as the engine
 * section, which leaves the settings when it navigates.
 */
import { Coins, Download, HardDrive, Info, Languages, type LucideIcon, Palette, Server } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Dialog, DialogContent, DialogTitle } from '#page/components/Dialog.tsx';
import { DesktopUpdates } from '../updates/DesktopUpdates.tsx';
import { areUpdatesWanted, onUpdatesWanted } from '../updates/updatesSignal.ts';
import { AboutSection } from './AboutSection.tsx';
import { AppearanceSection } from './AppearanceSection.tsx';
import { CurrencySection } from './CurrencySection.tsx';
import { EngineSection } from './EngineSection.tsx';
import { LanguageSection } from './LanguageSection.tsx';
import { StorageSection } from './StorageSection.tsx';

/**
 * The const assertion keeps the ids as literals, from which SectionId is derived. An id added here
 * must also get an entry in SECTIONS and a case in Section. The first id of each group serves as
 * its React key.
 */
const GROUPS = [['appearance', 'language', 'currency'], ['engine', 'updates', 'storage'], ['about']] as const;
type SectionId = (typeof GROUPS)[number][number];

const SECTIONS: Record<SectionId, { labelKey: string; Icon: LucideIcon }> = {
  appearance: { labelKey: 'sections.appearance', Icon: Palette },
  language: { labelKey: 'sections.language', Icon: Languages },
  currency: { labelKey: 'currency.label', Icon: Coins },
  engine: { labelKey: 'sections.engine', Icon: Server },
  updates: { labelKey: 'sections.updates', Icon: Download },
  storage: { labelKey: 'sections.storage', Icon: HardDrive },
  about: { labelKey: 'sections.about', Icon: Info },
};

export function SettingsModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  // onOpenChange acts on closing alone: with next true the expression stops there, with next false
  // it calls onClose. The parent owns the open state.
  return (
    <Dialog open={open} onOpenChange={next => next || onClose()}>
      <DialogContent
        // The first control would look chosen: the dialog itself takes the focus.
        onOpenAutoFocus={event => {
          // Without preventDefault the dialog would go on to focus its first control after this
          // handler has run.
          event.preventDefault();
          (event.currentTarget as HTMLElement).focus();
        }}
        className="top-10 h-[min(760px,88vh)] max-h-[calc(100vh-56px)] max-w-[56rem] sm:flex-row"
      >
        <SettingsSections onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

/** Mounted with the dialog's content: every opening starts with the first section, or the updates where they are wanted. */
function SettingsSections({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings');
  // The initializer function runs once per mount, so a wish for the updates voiced before the
  // dialog opened is read here. The effect below covers one that comes while it is open.
  const [shown, setShown] = useState<SectionId>(() => (areUpdatesWanted() ? 'updates' : 'appearance'));
  // What onUpdatesWanted returns becomes the effect's cleanup, so it has to be a function that
  // ends the subscription, or nothing.
  useEffect(() => onUpdatesWanted(() => setShown('updates')), []);
  // The scrolling container is keyed by the shown section. Changing sections therefore builds a
  // new element that starts at the top, instead of keeping the scroll position of the last one.
  return (
    <>
      <nav
        aria-label={t('title')}
        className="flex shrink-0 gap-1 overflow-x-auto border-b border-rule bg-shell/50 p-2 pr-12 sm:w-56 sm:flex-col sm:overflow-x-visible sm:overflow-y-auto sm:border-r sm:border-b-0 sm:p-3"
      >
        <div className="hidden px-2 pt-1 pb-3 text-base leading-6 font-semibold sm:block">{t('title')}</div>
        {GROUPS.map((group, index) => (
          <div
            key={group[0]}
            className={cn('flex gap-1 sm:flex-col sm:gap-0', index > 0 && 'border-rule sm:mt-2 sm:border-t sm:pt-2')}
          >
            {group.map(id => {
              const { labelKey, Icon } = SECTIONS[id];
              const current = id === shown;
              return (
                <button
                  key={id}
                  type="button"
                  aria-current={current ? 'page' : undefined}
                  className={cn(
                    'flex min-h-8 shrink-0 items-center gap-2.5 rounded-control px-2 py-1.5 text-left whitespace-nowrap sm:whitespace-normal',
                    current
                      ? 'bg-selected font-medium'
                      : 'text-muted-on-shell hover:bg-selected/60 hover:text-foreground',
                  )}
                  onClick={() => setShown(id)}
                >
                  <Icon aria-hidden className="size-4 shrink-0" />
                  {t(labelKey)}
                </button>
              );
            })}
          </div>
        ))}
      </nav>
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">
        <DialogTitle className="px-6 pt-4 pb-3">{t(SECTIONS[shown].labelKey)}</DialogTitle>
        <div key={shown} className="min-h-0 flex-1 overflow-y-auto px-6 pb-6">
          <Section id={shown} onClose={onClose} />
        </div>
      </div>
    </>
  );
}

function Section({ id, onClose }: { id: SectionId; onClose: () => void }) {
  // There is no default case: the switch covers each SectionId, and the title above comes from the
  // same id.
  switch (id) {
    case 'appearance':
      return <AppearanceSection />;
    case 'language':
      return <LanguageSection />;
    case 'currency':
      return <CurrencySection />;
    case 'engine':
      return <EngineSection onClose={onClose} />;
    case 'updates':
      return <DesktopUpdates />;
    case 'storage':
      return <StorageSection />;
    case 'about':
      return <AboutSection />;
  }
}
