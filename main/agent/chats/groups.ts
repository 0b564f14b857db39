/*
 * Keeps the named groups of a workspace in the chat database. A session points to its group
 * through its group_id column, so creating and renaming touch the groups table alone, while
 * deleting has to change the sessions too.
 */
import { randomUUID } from 'node:crypto';
import type { GroupMeta } from '#bridge/agent.ts';
import type { ChatDatabase } from './chatDatabase.ts';
import { limitText } from '../limitText.ts';

const NAME_LENGTH = 60;

export class Groups {
  readonly #database: ChatDatabase;

  constructor(database: ChatDatabase) {
    this.#database = database;
  }

  /** Oldest first. */
  listGroups(workspaceId: string): GroupMeta[] {
    return this.#database
      .all('SELECT * FROM groups WHERE workspace_id = ? ORDER BY created_at, rowid', workspaceId)
      .map(row => ({
        id: String(row.id),
        workspaceId: String(row.workspace_id),
        name: String(row.name),
        createdAt: Number(row.created_at),
      }));
  }

  createGroup(workspaceId: string, name: string): GroupMeta {
    const group = {
      id: `grp_${randomUUID()}`,
      workspaceId,
      name: limitText(name, NAME_LENGTH) || 'New group',
      createdAt: Date.now(),
    };
    this.#database.run(
      'INSERT INTO groups (id, workspace_id, name, created_at) VALUES (?, ?, ?, ?)',
      group.id,
      workspaceId,
      group.name,
      group.createdAt,
    );
    return group;
  }

  /**
   * A name with nothing left after limiting keeps the old one, unlike in createGroup, which falls
   * back to 'New group'. An unknown id changes no row and raises no error.
   */
  renameGroup(id: string, name: string): void {
    const chosen = limitText(name, NAME_LENGTH);
    if (chosen) this.#database.run('UPDATE groups SET name = ? WHERE id = ?', chosen, id);
  }

  /** Its sessions stay, ungrouped. */
  deleteGroup(id: string): void {
    // No foreign key ties group_id to groups, so the sessions are released by hand. Both calls
    // join the open transaction.
    this.#database.transaction(() => {
      this.#database.run('UPDATE sessions SET group_id = NULL WHERE group_id = ?', id);
      this.#database.run('DELETE FROM groups WHERE id = ?', id);
    });
  }
}
