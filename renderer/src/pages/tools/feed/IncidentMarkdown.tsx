import Markdown, { defaultUrlTransform } from 'react-markdown';
import { cn } from '#page/components/classNames.ts';
import { gfm } from '#page/components/gfm.ts';
import { endAddresses, withoutUnseen } from '#page/components/unseenMarks.ts';
import { STATUS_TEXT, statusComponents } from '../statusText.tsx';

const plugins = [gfm, withoutUnseen];

interface IncidentMarkdownProps {
  text: string;
  /** The provider's page about it, to which an address without a host belongs. */
  page?: string | undefined;
}

/** One published update. HTML in it stays text. */
export function IncidentMarkdown({ text, page }: IncidentMarkdownProps) {
  const outside = (url: string) => {
    const harmless = defaultUrlTransform(url);
    return harmless && URL.canParse(harmless, page) ? new URL(harmless, page).href : undefined;
  };
  return (
    <div className={cn(STATUS_TEXT, '[&_:is(p,li,td)]:whitespace-pre-line')}>
      <Markdown remarkPlugins={plugins} urlTransform={outside} components={statusComponents}>
        {endAddresses(text)}
      </Markdown>
    </div>
  );
}
