import Markdown, { type Options } from 'react-markdown';
import rehypeRaw from 'rehype-raw';
import rehypeSanitize, { defaultSchema } from 'rehype-sanitize';
import { gfm } from '#page/components/gfm.ts';
import { STATUS_TEXT, statusComponents } from '../statusText.tsx';

const remarkPlugins = [gfm];
// What isn't known to be harmless goes; of these even the content, which is no text.
const schema = { ...defaultSchema, strip: ['script', 'style'] };
const rehypePlugins: Options['rehypePlugins'] = [rehypeRaw, [rehypeSanitize, schema]];

/** An address without a scheme would lead into the page itself. */
const outsideAlone = (url: string) => (/^(?:https?:\/\/|mailto:)/i.test(url) ? url : undefined);

/** What a provider wrote about an event: markdown whose HTML counts. */
export function EventText({ md }: { md: string }) {
  return (
    <div className={STATUS_TEXT}>
      <Markdown
        remarkPlugins={remarkPlugins}
        rehypePlugins={rehypePlugins}
        urlTransform={outsideAlone}
        components={statusComponents}
      >
        {md}
      </Markdown>
    </div>
  );
}
