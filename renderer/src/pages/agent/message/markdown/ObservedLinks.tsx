import { type ComponentProps, createContext, useContext } from 'react';
import { defaultUrlTransform } from 'react-markdown';
import type { AgentSource } from '#bridge/agent.ts';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '../../chat/primitives/HoverCard.tsx';
import { childrenToString } from './childrenToString.ts';

/** What the agent opened for the answer around. */
export const ObservedLinks = createContext<readonly AgentSource[]>([]);

/** The same in every language. */
const VISITED = '本轮实际访问的网页';

/** A file of this machine, such as a bill that the agent has saved. */
const FILE = /^(?:file:|[a-z]:[\\/]|[a-z]:%5C|\/)/i;

/** Addresses as `AnswerLink` takes them. */
export const answerAddress = (address: string): string => (FILE.test(address) ? address : defaultUrlTransform(address));

function readable(place: string): string {
  try {
    return decodeURI(place);
  } catch {
    return place;
  }
}

/**
 * Opens outside the program; tells more about a page that the agent really visited. What can't be opened isn't offered as a
 * link, and where a file lies stands behind its name.
 */
export function AnswerLink({ href = '', children }: ComponentProps<'a'>) {
  const visited = useContext(ObservedLinks).find(({ url }) => url && url === href);
  if (!/^(?:https?|mailto):/i.test(href)) {
    const place = FILE.test(href) && readable(href);
    return (
      <span>
        {children}
        {place && place !== childrenToString(children) && ` (${place})`}
      </span>
    );
  }
  const link = (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className="text-brand underline decoration-brand/40 underline-offset-3 hover:decoration-brand"
    >
      {children}
    </a>
  );
  if (!visited) return link;
  return (
    <HoverCard openDelay={150} closeDelay={100}>
      <HoverCardTrigger asChild>{link}</HoverCardTrigger>
      <HoverCardContent className="flex w-64 flex-col gap-1 text-caption">
        <span className="font-medium">{visited.title}</span>
        <span className="break-all text-muted-foreground">{visited.url}</span>
        <span lang="zh-CN">{VISITED}</span>
      </HoverCardContent>
    </HoverCard>
  );
}
