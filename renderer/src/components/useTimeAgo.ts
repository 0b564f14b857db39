import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { timeAgo } from '#common/time.ts';
import { everyMinute } from './useToday.ts';

/** "just now", "5 minutes ago": goes on with the clock. Nothing for no time, which is in milliseconds since the epoch. */
export function useTimeAgo(time: number | undefined): string {
  const { language } = useTranslation().i18n;
  return useSyncExternalStore(everyMinute, () => (time === undefined ? '' : timeAgo(time, language)));
}
