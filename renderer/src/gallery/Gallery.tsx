/*
 * Shows a navigation column beside one section of samples. The id held in state picks an entry
 * from a constant table, and that entry supplies both the heading and the component to render. A
 * click in the navigation changes the id and nothing else. The two buttons at the bottom act
 * outside React state: one changes the theme on the document, the other the language of the shared
 * i18n object.
 */
import { Languages, SunMoon } from 'lucide-react';
import { type ComponentType, useState } from 'react';
import { Button } from '../components/Button.tsx';
import { cn } from '../components/classNames.ts';
import { i18n } from '../config/i18n.ts';
import { applyThemeToDocument } from '../config/theme.ts';
import { ButtonsSection } from './ButtonsSection.tsx';
import { CardsSection } from './CardsSection.tsx';
import { ChartsSection } from './ChartsSection.tsx';
import { FieldsSection } from './FieldsSection.tsx';
import { OverlaysSection } from './OverlaysSection.tsx';
import { PickersSection } from './PickersSection.tsx';
import { ProvidersSection } from './ProvidersSection.tsx';
import { StatesSection } from './StatesSection.tsx';
import { TablesSection } from './TablesSection.tsx';

/**
 * The order here is the order in the navigation, and the first entry is the fallback for a missing
 * or unknown id. Ids must be unique, since they serve as React keys and for the lookup.
 */
const sections: { id: string; title: string; Section: ComponentType }[] = [
  { id: 'buttons', title: 'Buttons and menus', Section: ButtonsSection },
  { id: 'fields', title: 'Fields', Section: FieldsSection },
  { id: 'cards', title: 'Tabs and cards', Section: CardsSection },
  { id: 'overlays', title: 'Dialogs and toasts', Section: OverlaysSection },
  { id: 'states', title: 'Loading and failing', Section: StatesSection },
  { id: 'providers', title: 'Providers and currencies', Section: ProvidersSection },
  { id: 'pickers', title: 'Pickers', Section: PickersSection },
  { id: 'tables', title: 'Tables', Section: TablesSection },
  { id: 'charts', title: 'Charts', Section: ChartsSection },
];

/** Every control in all its states, for those who build with them. */
export function Gallery({ initialSection }: { initialSection: string | null }) {
  // The prop is read on the first render only; a later change to it does not move the gallery.
  // Null selects the first entry, 'buttons'.
  const [current, setCurrent] = useState(initialSection ?? sections[0]!.id);
  // An id that matches no entry falls back to the first section. The state keeps the unknown id,
  // so no navigation button is highlighted until one is clicked.
  const { title, Section } = sections.find(section => section.id === current) ?? sections[0]!;
  // The theme is read from the document at the moment of the click, so there is no copy in state
  // that could go stale. A value other than 'light', or none at all, leads to 'light'.
  const switchTheme = () => applyThemeToDocument(document.documentElement.dataset.theme === 'light' ? 'dark' : 'light');
  // The key on Section ties its instance to the current id, so switching away and back starts a
  // section with fresh state. The language button goes from 'en' to 'zh' and from anything else to
  // 'en'.
  return (
    <div className="flex h-full">
      <nav className="flex w-[216px] shrink-0 flex-col gap-0.5 border-r border-border bg-shell p-2">
        {sections.map(section => (
          <button
            key={section.id}
            type="button"
            onClick={() => setCurrent(section.id)}
            className={cn(
              'h-8 rounded-control px-3 text-left text-muted-on-shell hover:bg-selected',
              section.id === current && 'bg-selected font-medium text-foreground',
            )}
          >
            {section.title}
          </button>
        ))}
        <div className="mt-auto flex gap-1">
          <Button variant="ghost" size="icon" aria-label="Theme" title="Theme" onClick={switchTheme}>
            <SunMoon aria-hidden />
          </Button>
          <Button
            variant="ghost"
            size="icon"
            aria-label="Language"
            title="Language"
            onClick={() => void i18n.changeLanguage(i18n.language === 'en' ? 'zh' : 'en')}
          >
            <Languages aria-hidden />
          </Button>
        </div>
      </nav>
      <main className="min-w-0 flex-1 overflow-y-auto bg-background p-4">
        <h1 className="sr-only">{title}</h1>
        <Section key={current} />
      </main>
    </div>
  );
}
