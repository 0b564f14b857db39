/*
 * Shows the content zoom of one tab as a percentage on a button; at a zoom of 1, or without a tab,
 * nothing is drawn. A click resets the same tab whose zoom was read.
 */
import { RotateCcw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import { usePanes } from '../context/PanesContext.tsx';

/** Tells that the focused tab is zoomed, and sets it back. */
export function ZoomBadge() {
  const { t } = useTranslation('nav');
  const { groups, focusedGroupId, getContentZoom, resetContentZoom } = usePanes();
  // An id that matches no group falls back to the first one; without groups this is undefined.
  const tabId = (groups.find(group => group.id === focusedGroupId) ?? groups[0])?.activeId;
  if (!tabId) return null;
  const factor = getContentZoom(tabId);
  if (factor === 1) return null;
  return (
    <button
      type="button"
      title={t('resetZoom')}
      className="tnum flex h-6 items-center gap-1 rounded-control border border-border px-1.5 text-[11px] text-muted-on-shell hover:bg-accent hover:text-foreground"
      onClick={() => resetContentZoom(tabId)}
    >
      {percentText(factor * 100)}
      <RotateCcw aria-hidden className="size-3" />
    </button>
  );
}
