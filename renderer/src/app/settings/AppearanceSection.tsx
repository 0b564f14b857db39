import { useTranslation } from 'react-i18next';
import { useSettings } from '../context/SettingsContext.tsx';
import { CHOICE_GRID, ChoiceCard, ChosenMark } from './ChoiceCard.tsx';
import { CloseBehaviorSetting } from './CloseBehaviorSetting.tsx';

const THEME_PREVIEW = {
  dark: { background: '#1a1b20', surface: '#292b33', accent: '#e4e7ec' },
  light: { background: '#f3f5f8', surface: '#ffffff', accent: '#475467' },
};

export function AppearanceSection() {
  const { t } = useTranslation('settings');
  const { theme, themes, setTheme } = useSettings();
  return (
    <>
      <p className="mb-4 text-muted-foreground">{t('theme.description')}</p>
      <div className={CHOICE_GRID}>
        {themes.map(({ id, labelKey }) => (
          <ChoiceCard key={id} chosen={id === theme} className="p-2" onChoose={() => setTheme(id)}>
            <ThemePreview {...THEME_PREVIEW[id]} />
            <span className="flex h-7 items-center justify-between px-1 pt-1.5">
              {t(labelKey)}
              {id === theme && <ChosenMark />}
            </span>
          </ChoiceCard>
        ))}
      </div>
      <div className="mt-5 border-t border-rule">
        <CloseBehaviorSetting />
      </div>
    </>
  );
}

/** A window in small. */
function ThemePreview({ background, surface, accent }: { background: string; surface: string; accent: string }) {
  const bar = (width: string, opacity: number) => (
    <span className="block h-1 rounded-full" style={{ width, opacity, background: accent }} />
  );
  return (
    <span aria-hidden className="flex h-24 overflow-hidden rounded-control border border-border" style={{ background }}>
      <span className="flex w-1/4 flex-col gap-1.5 p-2.5" style={{ background: surface }}>
        {bar('80%', 0.7)}
        {bar('60%', 0.35)}
        {bar('70%', 0.35)}
      </span>
      <span className="flex flex-1 flex-col gap-2 p-2.5">
        {bar('40%', 0.7)}
        <span className="flex-1 rounded" style={{ background: surface }} />
      </span>
    </span>
  );
}
