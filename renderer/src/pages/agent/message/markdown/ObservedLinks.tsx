import { type ComponentProps, createContext, useContext } from 'react';
import type { AgentSource } from '#bridge/agent.ts';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '../../chat/primitives/HoverCard.tsx';

/** What the agent opened for the answer around. */
export const ObservedLinks = createContext<readonly AgentSource[]>([]);

/** The same in every language. */
const VISITED = '本轮实际访问的网页';

/** Opens outside the program; tells more about a page that the agent really visited. */
export function AnswerLink({ href, children }: ComponentProps<'a'>) {
  const visited = useContext(ObservedLinks).find(({ url }) => url && url === href);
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
