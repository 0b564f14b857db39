import Markdown, { type Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { cn } from '#page/components/classNames.ts';
import { STATUS_TEXT, statusComponents } from '../statusText.tsx';

// "~5 to ~10 minutes" is no struck-through text.
const plugins: Options['remarkPlugins'] = [[remarkGfm, { singleTilde: false }]];

/** One published update. HTML in it stays text. */
export function IncidentMarkdown({ text }: { text: string }) {
  return (
    <div className={cn(STATUS_TEXT, '[&_:is(p,li,td)]:whitespace-pre-line')}>
      <Markdown remarkPlugins={plugins} components={statusComponents}>
        {text}
      </Markdown>
    </div>
  );
}
