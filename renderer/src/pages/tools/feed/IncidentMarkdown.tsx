/*
 * Renders one update of the feed as markdown in the shared look of provider texts, with links,
 * pictures and tables drawn by `statusComponents`.
 */
import Markdown from 'react-markdown';
import { cn } from '#page/components/classNames.ts';
import { gfm } from '#page/components/gfm.ts';
import { STATUS_TEXT, statusComponents } from '../statusText.tsx';

const plugins = [gfm];

/** One published update. HTML in it stays text. */
export function IncidentMarkdown({ text }: { text: string }) {
  // Single line breaks stay visible in paragraphs, list items and cells; plain markdown would fold
  // them into spaces.
  return (
    <div className={cn(STATUS_TEXT, '[&_:is(p,li,td)]:whitespace-pre-line')}>
      <Markdown remarkPlugins={plugins} components={statusComponents}>
        {text}
      </Markdown>
    </div>
  );
}
