/*
 * Turns three icon buttons into navigation actions for the parent, which carries them out. Nothing
 * is remembered here: what can be pressed and whether the reload icon spins follow from the last
 * reported view state.
 */
import { ArrowLeft, ArrowRight, RotateCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BrowserViewState, NavigateAction } from '#bridge/browserView.ts';
import { cn } from './classNames.ts';
import { IconButton } from './IconButton.tsx';

interface BrowserButtonsProps {
  /** What the site's view told last. */
  view: BrowserViewState | undefined;
  onNavigate: (action: NavigateAction) => void;
}

/** Back, forward and reload, for a web page that is shown within the page. */
export function BrowserButtons({ view, onNavigate }: BrowserButtonsProps) {
  const { t } = useTranslation('agent');
  // Until a view state arrives, back and forward are disabled because an undefined flag negates to
  // true. Reload stays usable even then, and while loading.
  return (
    <>
      <IconButton
        className="size-8"
        label={t('misc.back')}
        disabled={!view?.canGoBack}
        onClick={() => onNavigate({ type: 'back' })}
      >
        <ArrowLeft aria-hidden />
      </IconButton>
      <IconButton
        className="size-8"
        label={t('misc.forward')}
        disabled={!view?.canGoForward}
        onClick={() => onNavigate({ type: 'forward' })}
      >
        <ArrowRight aria-hidden />
      </IconButton>
      <IconButton className="size-8" label={t('misc.reload')} onClick={() => onNavigate({ type: 'reload' })}>
        <RotateCw aria-hidden className={cn(view?.loading && 'motion-safe:animate-spin')} />
      </IconButton>
    </>
  );
}
