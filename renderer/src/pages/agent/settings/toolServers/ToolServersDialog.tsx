/*
 * Lists the tool servers and lets the user switch, remove, edit or add them. The built-in one is
 * fixed text without controls; the others come from the host. Switching and removing happen right
 * here: the host is told first, and after a success the list is read again, so the rows show what
 * is stored and not a local guess. Adding and editing are handed to the parent. Loading, failure,
 * an empty list and the rows are each decided on their own.
 */
import { Pencil, Plus, Server, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { McpServerConfig } from '#bridge/agent.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { TOOL_SERVERS_KEY } from './toolServersKey.ts';

interface ToolServersDialogProps {
  onAdd: () => void;
  onEdit: (server: McpServerConfig) => void;
  onClose: () => void;
}

/** Where the agent's tools come from. */
export function ToolServersDialog({ onAdd, onEdit, onClose }: ToolServersDialogProps) {
  const { t } = useTranslation('agent');
  const { mcp } = window.qan.agent;
  // The key is shared with the dialog that edits a server, which has this list read again after a
  // save.
  const { data, loading, cause, refresh } = useAsyncData(() => window.qan.agent.mcp.list(), [], {
    name: TOOL_SERVERS_KEY,
    staleTime: 0,
  });
  const failed = t('provider.actionFailed');
  const { save: toggle, saving: toggling } = useSave(mcp.toggle, { failed });
  const { save: remove, saving: removing } = useSave(mcp.remove, { failed });
  // One flag for all rows: while any server is being switched or removed, the switches and delete
  // buttons of the whole list are disabled. Editing stays possible.
  const busy = toggling || removing;
  // Before the first read has succeeded this is an empty list, which hides the count and the rows.
  // The hint for an empty list therefore looks at `data` itself, or it would also appear while
  // loading or after a failure.
  const servers = data ?? [];
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-152" aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t('cap.mcpManageTitle')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-5">
          <section>
            <h3 className="mb-2 font-medium">{t('cap.mcpBuiltinTitle')}</h3>
            <div className="flex h-11 items-center gap-2.5 rounded-card border border-border px-3">
              <Server aria-hidden className="size-4 text-muted-foreground" />
              {/* oxlint-disable-next-line react/jsx-no-literals -- as it stands before the names of its tools */}
              <span className="font-medium">qan</span>
            </div>
          </section>
          <section>
            <div className="mb-2 flex items-center gap-2">
              <h3 className="font-medium">{t('cap.mcpCustomTitle')}</h3>
              {servers.length > 0 && (
                <Badge variant="secondary" className="tnum">
                  {servers.length}
                </Badge>
              )}
              <Button size="sm" variant="outline" className="ml-auto" onClick={onAdd}>
                <Plus aria-hidden />
                {t('cap.mcpAdd')}
              </Button>
            </div>
            {loading && <LoadingState variant="table" />}
            {Boolean(cause) && (
              <StatePanel variant="inline" kind="error" error={cause} onRetry={refresh} className="py-2" />
            )}
            {data?.length === 0 && (
              <p className="rounded-card border border-dashed border-border p-6 text-center text-muted-foreground">
                {t('cap.mcpEmpty')}
              </p>
            )}
            {servers.length > 0 && (
              <ul className="rounded-card border border-border">
                {servers.map(server => (
                  <ServerRow
                    key={server.id}
                    server={server}
                    busy={busy}
                    onToggle={async () => {
                      // Sends the opposite of the state that the row shows: an enabled server is
                      // sent as false. If that fails, the list isn't read again and the switch
                      // keeps its place.
                      if (await toggle(server.id, !server.enabled)) await refresh();
                    }}
                    onEdit={() => onEdit(server)}
                    onRemove={async () => {
                      // The row goes away through the new list, not by being taken out here, so a
                      // failed removal leaves it standing.
                      if (await remove(server.id)) await refresh();
                    }}
                  />
                ))}
              </ul>
            )}
          </section>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Both promises cover the change and the reread after it. The row doesn't wait for them; it learns
 * of progress through `busy` and of the result through a new `server`.
 */
interface ServerRowProps {
  server: McpServerConfig;
  busy: boolean;
  onToggle: () => Promise<void>;
  onEdit: () => void;
  onRemove: () => Promise<void>;
}

/**
 * Draws one server without any state of its own. The switch is bound to `enabled`, so it moves
 * only when the list brings the new value, not at the click.
 */
function ServerRow({ server: { name, enabled, transport }, busy, onToggle, onEdit, onRemove }: ServerRowProps) {
  const { t } = useTranslation('agent');
  const address = transport.kind === 'http' ? transport.url : [transport.command, ...(transport.args ?? [])].join(' ');
  return (
    <li className="flex h-13 items-center gap-3 border-t border-rule px-3 first:border-t-0">
      <Switch
        size="sm"
        aria-label={t('cap.enable', { name })}
        checked={enabled}
        disabled={busy}
        onCheckedChange={() => void onToggle()}
      />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="truncate font-medium">{name}</span>
          <Badge variant="secondary">{transport.kind}</Badge>
        </div>
        <div title={address} className="truncate font-mono text-[11px] text-muted-foreground">
          {address}
        </div>
      </div>
      <IconButton label={t('cap.edit')} onClick={onEdit}>
        <Pencil aria-hidden />
      </IconButton>
      <IconButton label={t('cap.delete')} disabled={busy} onClick={() => void onRemove()}>
        <Trash2 aria-hidden />
      </IconButton>
    </li>
  );
}
