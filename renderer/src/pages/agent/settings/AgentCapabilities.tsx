/*
 * Shows the provider settings and, over them, either the list of tool servers or the editor for
 * one.
 */
import { useState } from 'react';
import { ProviderSettings } from './ProviderSettings.tsx';
import { emptyDraft, type McpServerDraft, toDraft } from './toolServers/toolServerDraft.ts';
import { ToolServerDialog } from './toolServers/ToolServerDialog.tsx';
import { ToolServersDialog } from './toolServers/ToolServersDialog.tsx';

/** The body of the agent's settings. */
export function AgentCapabilities() {
  const [managing, setManaging] = useState(false);
  // Null means no editor. `managing` stays true while a draft is open, so closing the editor
  // brings the list back.
  const [draft, setDraft] = useState<McpServerDraft | null>(null);
  return (
    <>
      <ProviderSettings onOpenMcp={() => setManaging(true)} />
      {/* The editor stands in the list's place. */}
      {managing && !draft && (
        <ToolServersDialog
          onAdd={() => setDraft(emptyDraft())}
          onEdit={server => setDraft(toDraft(server))}
          onClose={() => setManaging(false)}
        />
      )}
      {draft && <ToolServerDialog initial={draft} onClose={() => setDraft(null)} />}
    </>
  );
}
