import { useSettings } from '#page/app/context/SettingsContext.tsx';

/** The currency of new periods. */
export const useUserCurrency = (): string => useSettings().currency || 'CNY';
