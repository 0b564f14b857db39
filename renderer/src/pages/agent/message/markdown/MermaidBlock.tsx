import { useEffect, useId, useRef, useState } from 'react';
import { measureTheme } from '#page/components/charts/chartTheme.ts';
import { hasCutAmounts } from './hasCutAmounts.ts';

/** While an answer grows, a diagram is drawn once its source rests for so many milliseconds. */
const REST = 150;

async function draw(id: string, code: string): Promise<string> {
  if (hasCutAmounts(code)) throw new Error('Its amounts would be drawn as others');
  const { default: mermaid } = await import('mermaid');
  const theme = document.documentElement.dataset.theme === 'dark' ? 'dark' : 'default';
  const { fontFamily } = getComputedStyle(document.body);
  // A line in the library's own first colour is hardly seen on white.
  const themeVariables = { xyChart: { plotColorPalette: measureTheme().colors.join() } };
  mermaid.initialize({ startOnLoad: false, theme, themeVariables, securityLevel: 'strict', fontFamily });
  return (await mermaid.render(id, code.trim())).svg;
}

/** A diagram, or its source while that can't be drawn. */
export function MermaidBlock({ code }: { code: string }) {
  const id = `mmd-${useId().replace(/[^a-z0-9]/gi, '')}`;
  const [drawing, setDrawing] = useState<string | null>(null);
  const isFirst = useRef(true);
  useEffect(() => {
    let isCurrent = true;
    const show = (svg: string | null) => {
      if (isCurrent) setDrawing(svg);
    };
    const timer = setTimeout(
      () => {
        isFirst.current = false;
        // What can't be drawn shows its source, which says more than the reason.
        draw(id, code).then(show, () => show(null));
      },
      isFirst.current ? 0 : REST,
    );
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [id, code]);

  if (drawing === null) return <code className="font-mono text-caption whitespace-pre">{code}</code>;
  // The renderer's strict level has cleaned it. Copied with the answer, the figures of its axes would pass for amounts.
  return (
    <span className="flex justify-center select-none [&_svg]:h-auto" dangerouslySetInnerHTML={{ __html: drawing }} />
  );
}
