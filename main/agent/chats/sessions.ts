/*
 * Keeps chat records in the sessions table through the shared database handle, holding no state of
 * its own. Creating a chat yields its id, by which the later methods change or look up that row.
 * Listing computes the message count and preview from the messages table at query time, so neither
 * is stored with the session. Blank titles are dropped rather than written, and lookups of an
 * unknown id give defaults, null or undefined.
 */
import { randomUUID } from 'node:crypto';
import type { SessionMeta } from '#bridge/agent.ts';
import type { ChatDatabase, Row } from './chatDatabase.ts';
import { limitText } from '../limitText.ts';

const TITLE_LENGTH = 120;
const PREVIEW_LENGTH = 80;

/**
 * Expects a row of listSessions: message_count and preview are computed there and are no columns
 * that createSession writes. An engine that is empty or null reads as claude, while an empty model
 * stays empty.
 */
const readSession = (row: Row): SessionMeta => ({
  id: String(row.id),
  workspaceId: String(row.workspace_id),
  engine: String(row.engine || 'claude'),
  model: String(row.model ?? ''),
  title: String(row.title),
  titleCustom: row.title_custom !== 0,
  groupId: row.group_id === null ? null : String(row.group_id),
  preview: limitText(String(row.preview ?? ''), PREVIEW_LENGTH),
  createdAt: Number(row.created_at),
  updatedAt: Number(row.updated_at),
  messageCount: Number(row.message_count),
});

interface NewSession {
  workspaceId: string;
  title: string;
  engine?: string;
  /** Empty: the engine's default. */
  model?: string;
  /** Never listed. */
  ephemeral?: boolean;
}

export class Sessions {
  readonly #database: ChatDatabase;

  constructor(database: ChatDatabase) {
    this.#database = database;
  }

  /**
   * The record is put together here and not read back, so the fixed values after the spread must
   * agree with what a fresh row holds. A title that limitText leaves empty becomes "New chat".
   */
  createSession({ workspaceId, title, engine = 'claude', model = '', ephemeral = false }: NewSession): SessionMeta {
    const now = Date.now();
    const session = {
      id: `sess_${randomUUID()}`,
      workspaceId,
      engine,
      model,
      title: limitText(title, TITLE_LENGTH) || 'New chat',
    };
    this.#database.run(
      `INSERT INTO sessions (id, title, created_at, updated_at, workspace_id, engine, model, ephemeral)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      session.id,
      session.title,
      now,
      now,
      workspaceId,
      engine,
      model,
      Number(ephemeral),
    );
    return {
      ...session,
      titleCustom: false,
      groupId: null,
      preview: '',
      createdAt: now,
      updatedAt: now,
      messageCount: 0,
    };
  }

  listSessions(workspaceId: string): SessionMeta[] {
    // The highest rowid marks the latest message. Its content is cut to 1000 characters in SQL, so
    // long messages are not loaded whole just for a preview of 80. Chats updated in the same
    // millisecond are ordered by rowid, newest first.
    return this.#database
      .all(
        `SELECT sessions.*,
           (SELECT count(*) FROM messages WHERE session_id = sessions.id) AS message_count,
           (SELECT substr(content, 1, 1000) FROM messages WHERE rowid =
             (SELECT max(rowid) FROM messages WHERE session_id = sessions.id)) AS preview
         FROM sessions WHERE workspace_id = ? AND ephemeral = 0 ORDER BY updated_at DESC, rowid DESC`,
        workspaceId,
      )
      .map(readSession);
  }

  /** Their messages go with them. */
  deleteSessions(ids: string[]): void {
    if (ids.length === 0) return;
    this.#database.transaction(() => {
      for (const id of ids) this.#database.run('DELETE FROM sessions WHERE id = ?', id);
    });
  }

  /** The user's own title, which no automatic one replaces. */
  renameSession(id: string, title: string): void {
    const chosen = limitText(title, TITLE_LENGTH);
    // The flag is set in the same statement as the title; setAutoTitle finds it there and leaves
    // the row alone.
    if (chosen) this.#database.run('UPDATE sessions SET title = ?, title_custom = 1 WHERE id = ?', chosen, id);
  }

  setAutoTitle(id: string, title: string): void {
    const made = limitText(title, TITLE_LENGTH);
    // The condition stands in the UPDATE itself, so a rename that came while the title was being
    // made still wins.
    if (made) this.#database.run('UPDATE sessions SET title = ? WHERE id = ? AND title_custom = 0', made, id);
  }

  /** The engine's own conversation, in which the next turn goes on. */
  getSdkSessionId(id: string): string | null {
    const row = this.#database.one('SELECT sdk_session_id FROM sessions WHERE id = ?', id);
    return row?.sdk_session_id ? String(row.sdk_session_id) : null;
  }

  /** Null: the next turn begins a new one. */
  setSdkSessionId(id: string, sdkSessionId: string | null): void {
    this.#database.run('UPDATE sessions SET sdk_session_id = ? WHERE id = ?', sdkSessionId, id);
  }

  getSessionEngine(id: string): { engine: string; model: string } {
    const row = this.#database.one('SELECT engine, model FROM sessions WHERE id = ?', id);
    return { engine: String(row?.engine || 'claude'), model: String(row?.model ?? '') };
  }

  /** Undefined for chats from before there were workspaces. */
  getWorkspaceId(id: string): string | undefined {
    const workspaceId = this.#database.one('SELECT workspace_id FROM sessions WHERE id = ?', id)?.workspace_id;
    return workspaceId ? String(workspaceId) : undefined;
  }

  setSessionModel(id: string, model: string): void {
    this.#database.run('UPDATE sessions SET model = ? WHERE id = ?', model, id);
  }

  setSessionGroup(id: string, groupId: string | null): void {
    this.#database.run('UPDATE sessions SET group_id = ? WHERE id = ?', groupId, id);
  }
}
