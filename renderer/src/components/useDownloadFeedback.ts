import { useCallback, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { DownloadFeedback } from './downloadFeedback.ts';
import { useKeyedState } from './useKeyedState.ts';
import { useToast } from './useToast.tsx';

/**
 * How downloads went, told in their place until the next one begins. Who has left that place waits for a file dialog that a
 * failure never brings, so it is told them wherever they are.
 */
export function useDownloadFeedback(place = '') {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const [feedback, setFeedback] = useKeyedState<DownloadFeedback | null>(place, null);
  const shownPlace = useRef<string>(undefined);
  useEffect(() => {
    shownPlace.current = place;
    return () => void (shownPlace.current = undefined);
  }, [place]);
  const tell = useCallback(
    (next: DownloadFeedback | null) => {
      // Of several at once, one that was saved says nothing of one that wasn't.
      setFeedback(now => (next?.kind === 'success' && now?.kind === 'error' ? now : next));
      if (next?.kind === 'error' && shownPlace.current !== place)
        toast.error([...new Set([t('download.failed'), next.text])].join('\n'));
    },
    [place, setFeedback, t, toast],
  );
  return [feedback, tell] as const;
}
