import { HoverCard } from 'radix-ui';
import { type ComponentProps, createContext, useContext } from 'react';
import type { AgentSource } from '#bridge/agent.ts';

/** What the agent opened for the answer around. */
export const ObservedLinks = createContext<readonly AgentSource[]>([]);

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
    <HoverCard.Root openDelay={150} closeDelay={100}>
      <HoverCard.Trigger asChild>{link}</HoverCard.Trigger>
      <HoverCard.Portal>
        <HoverCard.Content
          sideOffset={8}
          collisionPadding={8}
          className="z-300 flex w-64 flex-col gap-1 rounded-card border border-border bg-popover p-3 text-caption text-foreground shadow-float"
        >
          <span className="font-medium">{visited.title}</span>
          <span className="break-all text-muted-foreground">{visited.url}</span>
          <span lang="zh-CN">{VISITED}</span>
        </HoverCard.Content>
      </HoverCard.Portal>
    </HoverCard.Root>
  );
}
