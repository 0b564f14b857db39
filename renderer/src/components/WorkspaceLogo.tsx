import { Database, Server } from 'lucide-react';
import type { Workspace } from '#bridge/workspace.ts';
import { cn } from './classNames.ts';
import { QanMark } from './QanMark.tsx';

/** Tells a workspace's kind: the own machine, a remote engine, a team's database. */
export function WorkspaceLogo({
  workspace,
  className,
}: {
  workspace: Pick<Workspace, 'type'>;
  className?: string | undefined;
}) {
  if (workspace.type === 'remote') return <QanMark className={cn('size-7', className)} />;
  const shared = workspace.type === 'shared';
  const Icon = shared ? Database : Server;
  return (
    <span
      className={cn(
        'inline-grid size-7 shrink-0 place-items-center rounded-control',
        shared ? 'bg-info/16 text-info' : 'bg-foreground/7 text-muted-on-shell',
        className,
      )}
    >
      <Icon aria-hidden className="size-[57%]" />
    </span>
  );
}
