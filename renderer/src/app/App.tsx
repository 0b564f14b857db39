import { useTranslation } from 'react-i18next';
import { SettingsProvider } from './context/SettingsContext.tsx';

export function App() {
  const { t } = useTranslation('nav');
  return (
    <SettingsProvider>
      <main className="grid h-full place-items-center bg-background text-title">{t('home')}</main>
    </SettingsProvider>
  );
}
