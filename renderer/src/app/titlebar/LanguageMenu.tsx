/*
 * Lists the locales from the settings under a translated heading, each with its native and its
 * English name, and passes the chosen code to setLanguage. Nothing is kept here: the mark follows
 * the language that the settings report.
 */
import { Check, Languages } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { useSettings } from '../context/SettingsContext.tsx';
import { TRIGGER_BTN } from './triggerButton.ts';

export function LanguageMenu() {
  const { t } = useTranslation('nav');
  const { language, locales, setLanguage } = useSettings();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className={TRIGGER_BTN} aria-label={t('toggleLanguage')} title={t('toggleLanguage')}>
        <Languages aria-hidden className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-64">
        <DropdownMenuLabel className="normal-case">{t('toggleLanguage')}</DropdownMenuLabel>
        {locales.map(({ code, nativeLabel, englishLabel }) => {
          // The codes must match exactly, and a language missing from locales leaves every row
          // unmarked. The lang attribute on the native name lets a screen reader pronounce it in
          // that language, whatever the interface speaks.
          const current = code === language;
          return (
            <DropdownMenuItem
              key={code}
              role="menuitemradio"
              aria-checked={current}
              className={cn(current && 'bg-selected')}
              onSelect={() => setLanguage(code)}
            >
              <span lang={code}>{nativeLabel}</span>
              <span className="flex-1 truncate text-caption text-muted-on-shell">{englishLabel}</span>
              {current && <Check aria-hidden className="text-brand" />}
            </DropdownMenuItem>
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
