import { useEffect, useState } from 'react';
import { type ChartThemes, type ChartVariant, measureTheme } from './chartTheme.ts';

/** The chart colours; a change of theme recolours the charts on the screen. */
export function useChartTheme<Variant extends ChartVariant = 'bill'>(variant?: Variant): ChartThemes[Variant] {
  const [theme, setTheme] = useState(() => measureTheme(variant));
  useEffect(() => {
    // The same colours keep their identity, so that nothing is drawn again for them.
    const measure = () =>
      setTheme(known => {
        const current = measureTheme(variant);
        return JSON.stringify(current) === JSON.stringify(known) ? known : current;
      });
    measure();
    const observer = new MutationObserver(measure);
    observer.observe(document.documentElement, {
      attributeFilter: ['data-theme'],
      subtree: variant === 'inventory',
    });
    return () => observer.disconnect();
  }, [variant]);
  return theme;
}
