/*
 * Shows how many tool servers the agent has and whether any failed, with the list of them in a
 * popover. The servers are pushed, not fetched: the component subscribes when it mounts, and each
 * report replaces the one before, so the count is missing until the first report arrives. The
 * button's dot sums up all servers and `dotOf` colours a single row; both ask `hasFailed`, so they
 * agree on what a failure is.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { McpServerState } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { labelled } from '#page/config/labelled.ts';

/** Servers of the agent's own that nobody has to manage. */
const INTERNAL = ['ui', 'gov'];

/**
 * A server that waits for authorization counts as failed too: it turns the button's dot red and is
 * part of the failed count.
 */
const hasFailed = ({ status }: McpServerState) => status === 'failed' || status === 'needs-auth';

/**
 * Failure is tested first; any status that is neither failed nor connected is shown in grey.
 */
function dotOf(server: McpServerState): string {
  if (hasFailed(server)) return 'bg-destructive';
  return server.status === 'connected' ? 'bg-success' : 'bg-muted-foreground';
}

/** The tool servers that the latest run connected. */
export function McpIndicator({ onManage }: { onManage: () => void }) {
  const { t } = useTranslation('agent');
  const [open, setOpen] = useState(false);
  const [servers, setServers] = useState<McpServerState[]>([]);
  // What `onMcpServers` returns becomes the effect's cleanup, so it has to be the function that
  // ends the subscription. Internal servers are dropped before the state is set, which keeps them
  // out of the count as well as the list.
  useEffect(
    () => window.qan.agent.onMcpServers(told => setServers(told.filter(({ name }) => !INTERNAL.includes(name)))),
    [],
  );
  // With five servers of which two failed, the button reads `MCP · 5` with a red dot and a failed
  // count of 2.
  const failed = servers.filter(hasFailed).length;
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        title={t('mcp.title')}
        className="tnum flex h-7 shrink-0 items-center gap-2 rounded-control px-2 text-[13px] text-muted-on-shell hover:bg-accent hover:text-foreground"
      >
        {servers.length > 0 && (
          <span aria-hidden className={cn('size-2 rounded-full', failed ? 'bg-destructive' : 'bg-success')} />
        )}
        <span>{servers.length ? `MCP · ${servers.length}` : 'MCP'}</span>
        {failed > 0 && <span className="text-destructive">{`(${t('mcp.failedCount', { count: failed })})`}</span>}
      </PopoverTrigger>
      <PopoverContent align="end" aria-label={t('mcp.connected')} className="flex w-80 flex-col">
        <h3 className="border-b border-rule px-3 py-2 font-medium">{t('mcp.connected')}</h3>
        <ul className="min-h-0 overflow-y-auto px-3 py-1">
          {!servers.length && <li className="py-1.5 text-muted-foreground">{t('mcp.none')}</li>}
          {servers.map(server => (
            <Server key={server.name} server={server} />
          ))}
        </ul>
        <button
          type="button"
          className="border-t border-rule px-3 py-2 text-left hover:bg-accent"
          onClick={() => {
            // The popover's state is controlled here, so a press inside it has to close it
            // explicitly.
            setOpen(false);
            onManage();
          }}
        >
          {t('mcp.manage')}
        </button>
      </PopoverContent>
    </Popover>
  );
}

/**
 * Transport and address are left out if the server tells none; the address of a builtin server is
 * labelled as its upstream.
 */
function Server({ server }: { server: McpServerState }) {
  const { t } = useTranslation('agent');
  const { name, status, transport, address, builtin } = server;
  return (
    <li className="py-1.5">
      <div className="flex items-center gap-2">
        <span aria-hidden className={cn('size-2 shrink-0 rounded-full', dotOf(server))} />
        <span className="min-w-0 truncate font-medium">{name}</span>
        {builtin && <Badge variant="secondary">{t('mcp.builtin')}</Badge>}
        <span className="ml-auto text-caption text-muted-foreground">{status}</span>
      </div>
      <div className="pl-4 text-caption wrap-anywhere text-muted-foreground">
        {transport && <p>{t('mcp.transport', { value: transport })}</p>}
        {address && <p>{labelled(t(builtin ? 'mcp.upstream' : 'mcp.address'), address)}</p>}
      </div>
    </li>
  );
}
