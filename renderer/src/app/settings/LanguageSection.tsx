/*
 * Lets the user pick the interface language from a grid of cards. The locales and the current
 * choice come from the settings context, and choosing a card hands its code straight back to
 * setLanguage, so nothing is kept here and there is no save step.
 */
import { useTranslation } from 'react-i18next';
import { useSettings } from '../context/SettingsContext.tsx';
import { CHOICE_GRID, ChoiceCard, ChosenMark } from './ChoiceCard.tsx';

export function LanguageSection() {
  const { t } = useTranslation('settings');
  const { language, locales, setLanguage } = useSettings();
  // The lang attribute on the native name lets a screen reader pronounce it in its own language
  // rather than the interface's.
  return (
    <>
      <p className="mb-4 text-muted-foreground">{t('language.description')}</p>
      <div className={CHOICE_GRID}>
        {locales.map(({ code, nativeLabel, englishLabel }) => (
          <ChoiceCard
            key={code}
            chosen={code === language}
            className="flex min-h-13 items-center justify-between gap-2 px-3 py-1.5"
            onChoose={() => setLanguage(code)}
          >
            <span className="min-w-0">
              <span lang={code} className="block truncate font-medium">
                {nativeLabel}
              </span>
              {/* Where both are the same, one will do. */}
              {(englishLabel as string) !== nativeLabel && (
                <span className="block truncate text-caption text-muted-foreground">{englishLabel}</span>
              )}
            </span>
            {code === language && <ChosenMark />}
          </ChoiceCard>
        ))}
      </div>
    </>
  );
}
