import { randomUUID } from 'node:crypto';
import type { StoredMessage } from '#bridge/agent.ts';
import type { ChatDatabase, Row } from './chatDatabase.ts';

/** A message to be stored; lists left out are empty. */
export type NewMessage = Pick<StoredMessage, 'sessionId' | 'role' | 'content'> &
  Partial<Omit<StoredMessage, 'id' | 'createdAt'>>;

/** A damaged field costs its content, never the chat. */
const list = (column: string) => `CASE WHEN json_valid(${column}) IS NOT 1 THEN json('[]')
  WHEN json_type(${column}) = 'array' THEN json(${column}) ELSE json('[]') END`;
const plan = `CASE WHEN json_valid(plan) IS NOT 1 THEN NULL
  WHEN json_type(plan, '$.title') = 'text' AND json_type(plan, '$.steps') = 'array' THEN json(plan) END`;

/**
 * A message as JSON, in two parts: what every message has, and what is left out where there is none. SQLite writes it in
 * half the time that reading the fields and writing them anew would take, which is felt in a long chat.
 */
const AS_JSON = `
  json_object('id', id, 'sessionId', session_id, 'role', iif(role = 'assistant', role, 'user'), 'content', content,
    'tools', ${list('tools')}, 'toolSteps', ${list('tool_steps')}, 'sources', ${list('sources')},
    'blocks', ${list('blocks')}, 'error', json(iif(error = 0, 'false', 'true')), 'createdAt', created_at) AS message,
  json_patch('{}', json_object('plan', ${plan}, 'thinking', thinking,
    'relogin', iif(relogin IN ('claude', 'codex'), relogin, NULL), 'elapsedMs', elapsed_ms, 'tokens', total_tokens,
    'costUsd', cost_usd)) AS more`;

export class Messages {
  readonly #database: ChatDatabase;

  constructor(database: ChatDatabase) {
    this.#database = database;
  }

  getMessages(sessionId: string): StoredMessage[] {
    return JSON.parse(this.getMessagesText(sessionId)) as StoredMessage[];
  }

  /** The same as JSON text. */
  getMessagesText(sessionId: string): string {
    const messages = this.#inOrder(AS_JSON, sessionId).map(({ message, more }) =>
      more === '{}' ? String(message) : `${String(message).slice(0, -1)},${String(more).slice(1)}`,
    );
    return `[${messages.join()}]`;
  }

  /** What was said, without all that belongs to it. */
  getHistory(sessionId: string): Pick<StoredMessage, 'id' | 'role' | 'content'>[] {
    return this.#inOrder('id, role, content', sessionId).map(({ id, role, content }) => ({
      id: String(id),
      role: role === 'assistant' ? 'assistant' : 'user',
      content: String(content),
    }));
  }

  getSessionMessageCount(sessionId: string): number {
    return Number(this.#database.one('SELECT count(*) AS count FROM messages WHERE session_id = ?', sessionId)?.count);
  }

  appendMessage(message: NewMessage): StoredMessage {
    try {
      return this.#database.transaction(() => this.#insert(message));
    } catch (error) {
      if (!String(error).includes('FOREIGN KEY')) throw error;
      throw new Error('This conversation has been deleted', { cause: error });
    }
  }

  /** A new reply takes the place of earlier ones, or nothing changes. */
  replaceAssistantMessages(ids: string[], message: NewMessage): StoredMessage {
    return this.#database.transaction(() => {
      const stored = this.#insert(message);
      for (const id of ids) {
        const deleted = this.#database.run(
          "DELETE FROM messages WHERE id = ? AND session_id = ? AND role = 'assistant'",
          id,
          message.sessionId,
        );
        if (deleted !== 1) throw new Error('The original reply has changed and cannot be safely replaced');
      }
      return stored;
    });
  }

  /** The last question of a chat and the replies that it has had. */
  prepareRegenerate(
    sessionId: string,
  ): { prompt: string; userMessageId: string; replaceAssistantIds: string[] } | null {
    const messages = this.getHistory(sessionId);
    const position = messages.findLastIndex(message => message.role === 'user');
    const question = messages[position];
    if (!question) return null;
    const replaceAssistantIds = messages.slice(position + 1).map(message => message.id);
    return { prompt: question.content, userMessageId: question.id, replaceAssistantIds };
  }

  /** As they were inserted: clocks are set back. So asked, nothing has to be sorted. */
  #inOrder(columns: string, sessionId: string): Row[] {
    return this.#database.all(
      `SELECT ${columns} FROM messages WHERE rowid IN (SELECT rowid FROM messages WHERE session_id = ?) ORDER BY rowid`,
      sessionId,
    );
  }

  #insert(message: NewMessage): StoredMessage {
    const stored: StoredMessage = {
      tools: [],
      toolSteps: [],
      sources: [],
      blocks: [],
      error: false,
      ...message,
      id: `msg_${randomUUID()}`,
      createdAt: Date.now(),
    };
    const { plan, thinking, relogin, elapsedMs, tokens, costUsd } = stored;
    this.#database.run(
      `INSERT INTO messages (id, session_id, role, content, tools, error, created_at, blocks, elapsed_ms, total_tokens,
         cost_usd, relogin, thinking, tool_steps, sources, plan)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      stored.id,
      stored.sessionId,
      stored.role,
      stored.content,
      JSON.stringify(stored.tools),
      Number(stored.error),
      stored.createdAt,
      JSON.stringify(stored.blocks),
      elapsedMs ?? null,
      tokens ?? null,
      costUsd ?? null,
      relogin ?? null,
      thinking ?? null,
      JSON.stringify(stored.toolSteps),
      JSON.stringify(stored.sources),
      plan ? JSON.stringify(plan) : null,
    );
    this.#database.run('UPDATE sessions SET updated_at = ? WHERE id = ?', stored.createdAt, stored.sessionId);
    return stored;
  }
}
