import { useEffect } from 'react';
import { isDialogOpen } from '#page/components/isDialogOpen.ts';

/** Title bar, sidebar, a page's own side panel, the page. */
const REGIONS = 'header.app-drag, aside, main:not(:has([data-region])), [data-region]';
const STOPS = 'a[href], button:not(:disabled), input:not(:disabled), select, textarea, [tabindex="0"]';

/** F6 moves the focus to the next part of the window, and with Shift to the one before. */
export function RegionKeybindings(): null {
  useEffect(() => {
    const left = new WeakMap<Element, HTMLElement>();
    const jump = (event: KeyboardEvent) => {
      if (event.key !== 'F6' || event.ctrlKey || event.altKey || event.metaKey) return;
      event.preventDefault();
      if (isDialogOpen()) return;
      const regions = [...document.querySelectorAll(`#root :is(${REGIONS})`)].filter(each => each.checkVisibility());
      const focused = document.activeElement as HTMLElement;
      const here = regions.findLastIndex(region => region.contains(focused));
      if (here >= 0) left.set(regions[here]!, focused);
      const step = event.shiftKey ? -1 : 1;
      for (let count = 1; count <= regions.length; count++) {
        const region = regions.at((Math.max(here, step < 0 ? 0 : -1) + step * count) % regions.length)!;
        const known = left.get(region);
        const stop = known?.isConnected ? known : firstStop(region);
        if (!stop) continue;
        stop.focus({ focusVisible: true });
        return;
      }
    };
    window.addEventListener('keydown', jump);
    return () => window.removeEventListener('keydown', jump);
  }, []);
  return null;
}

/** Where the user is, in a list of places; where one asks, in the agent's panel; else the first control. */
function firstStop(region: Element): HTMLElement | undefined {
  const stops = [...region.querySelectorAll<HTMLElement>(STOPS)].filter(
    stop => stop.tabIndex >= 0 && stop.checkVisibility({ visibilityProperty: true }),
  );
  const current = stops.find(stop => stop.getAttribute('aria-current') === 'page');
  const question = region.matches('aside') ? stops.find(stop => stop.matches('textarea')) : undefined;
  return current ?? question ?? stops[0];
}
