import { randomUUID } from 'node:crypto';
import type { AgentBlock, AgentPlan, AgentSource, StoredMessage, ToolStep } from '#bridge/agent.ts';
import type { ChatDatabase, Row } from './chatDatabase.ts';

/** A message to be stored; lists left out are empty. */
export type NewMessage = Pick<StoredMessage, 'sessionId' | 'role' | 'content'> &
  Partial<Omit<StoredMessage, 'id' | 'createdAt'>>;

function parse(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}

/** A damaged field costs its content, never the chat. */
function readList<T>(text: unknown): T[] {
  const list = parse(text);
  return Array.isArray(list) ? (list as T[]) : [];
}

function readPlan(text: unknown): AgentPlan | undefined {
  const plan = parse(text) as Partial<AgentPlan> | null | undefined;
  return typeof plan?.title === 'string' && Array.isArray(plan.steps) ? (plan as AgentPlan) : undefined;
}

const readNumber = (value: unknown) => (value === null ? undefined : Number(value));
const isRelogin = (value: unknown): value is 'claude' | 'codex' => value === 'claude' || value === 'codex';

const readMessage = (row: Row): StoredMessage => ({
  id: String(row.id),
  sessionId: String(row.session_id),
  role: row.role === 'assistant' ? 'assistant' : 'user',
  content: String(row.content),
  tools: readList<string>(row.tools),
  toolSteps: readList<ToolStep>(row.tool_steps),
  sources: readList<AgentSource>(row.sources),
  plan: readPlan(row.plan),
  thinking: row.thinking === null ? undefined : String(row.thinking),
  blocks: readList<AgentBlock>(row.blocks),
  error: row.error !== 0,
  relogin: isRelogin(row.relogin) ? row.relogin : undefined,
  elapsedMs: readNumber(row.elapsed_ms),
  tokens: readNumber(row.total_tokens),
  costUsd: readNumber(row.cost_usd),
  createdAt: Number(row.created_at),
});

export class Messages {
  readonly #database: ChatDatabase;

  constructor(database: ChatDatabase) {
    this.#database = database;
  }

  getMessages(sessionId: string): StoredMessage[] {
    return this.#database
      .all('SELECT * FROM messages WHERE session_id = ? ORDER BY created_at, rowid', sessionId)
      .map(readMessage);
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
    const messages = this.getMessages(sessionId);
    const position = messages.findLastIndex(message => message.role === 'user');
    const question = messages[position];
    if (!question) return null;
    const replaceAssistantIds = messages.slice(position + 1).map(message => message.id);
    return { prompt: question.content, userMessageId: question.id, replaceAssistantIds };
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
