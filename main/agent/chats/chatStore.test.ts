/*
 * Runs the chat store against real SQLite files in temporary folders and checks what survives
 * updates, damage, closing and a changed clock. Tests start either from a store that already holds
 * one session in workspace w1 or from a file prepared by hand, and some look past the store
 * through a second connection to see what is really on disk. The store opens and updates its file
 * at the first database call and not when constructed, so a test has to call a method before it
 * can expect tables or a new version number.
 */
import { copyFileSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../testing/fakeShell.ts';
import { ChatStore } from './chatStore.ts';

/**
 * The file name is fixed, so two files in one test stay apart by their folder alone. Nothing
 * exists at the path until something opens or writes it.
 */
const newFile = () => join(temporaryFolder(), 'agent.db');

/**
 * Creating the session is what opens the file and builds its tables. The helper `say` hands back
 * the id of the stored message, which the tests on replacing need.
 */
function startChat() {
  const file = newFile();
  const { sessions, messages, groups, close } = new ChatStore(file);
  const { id: sessionId } = sessions.createSession({ workspaceId: 'w1', title: 'Costs' });
  const say = (role: 'user' | 'assistant', content: string) => messages.appendMessage({ sessionId, role, content }).id;
  const contents = () => messages.getMessages(sessionId).map(message => message.content);
  return { sessions, messages, groups, close, file, sessionId, say, contents };
}

/**
 * Gives the first column of every row, so a query should select just the value it is after. The
 * separate connection works while the store has the file open.
 */
function read(file: string, sql: string) {
  const database = new DatabaseSync(file);
  const rows = database.prepare(sql).all();
  database.close();
  return rows.map(row => Object.values(row)[0]);
}

/** A file as the ninth version left it. */
function writeVersion9(more = ''): string {
  const file = newFile();
  const database = new DatabaseSync(file);
  // Has none of the columns thinking, tool_steps, sources and plan, which steps ten to thirteen
  // add. The extra SQL runs last, after the version is set, so it can bring the file into a state
  // that its version number does not tell.
  database.exec(`
    CREATE TABLE sessions (id TEXT PRIMARY KEY, title TEXT NOT NULL, created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL, workspace_id TEXT NOT NULL DEFAULT '', group_id TEXT,
      title_custom INTEGER NOT NULL DEFAULT 0, sdk_session_id TEXT, engine TEXT NOT NULL DEFAULT 'claude',
      model TEXT NOT NULL DEFAULT '', ephemeral INTEGER NOT NULL DEFAULT 0);
    CREATE TABLE messages (id TEXT PRIMARY KEY, session_id TEXT NOT NULL REFERENCES sessions(id) ON DELETE CASCADE,
      role TEXT NOT NULL, content TEXT NOT NULL, tools TEXT NOT NULL DEFAULT '[]', error INTEGER NOT NULL DEFAULT 0,
      created_at INTEGER NOT NULL, blocks TEXT NOT NULL DEFAULT '[]', elapsed_ms INTEGER, total_tokens INTEGER,
      cost_usd REAL, relogin TEXT);
    CREATE TABLE groups (id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, name TEXT NOT NULL, created_at INTEGER NOT NULL);
    INSERT INTO sessions (id, title, created_at, updated_at, workspace_id) VALUES ('s1', 'Old', 1, 2, 'w1');
    INSERT INTO messages (id, session_id, role, content, created_at, relogin) VALUES ('m1', 's1', 'assistant', 'Hello', 2, 'x');
    PRAGMA user_version = 9;
    ${more}`);
  database.close();
  return file;
}

test('a new file gets all tables and is version 13', () => {
  const { file } = startChat();
  // The filter leaves out the indexes that SQLite makes by itself for the text primary keys.
  expect(read(file, "SELECT name FROM sqlite_schema WHERE name NOT LIKE 'sqlite%' ORDER BY name")).toEqual([
    'groups',
    'idx_messages_session',
    'idx_sessions_workspace',
    'messages',
    'sessions',
  ]);
  // One for each entry in STEPS, so a step added there raises this number here and in the tests
  // below.
  expect(read(file, 'PRAGMA user_version')).toEqual([13]);
});

// In the second case the column is there but the version still says 9, so step ten runs again. It
// has to skip the column, because SQLite refuses to add one twice.
test.each([
  { case: 'an older file', more: '' },
  { case: 'a file whose update was cut short', more: 'ALTER TABLE messages ADD COLUMN thinking TEXT' },
])('$case keeps its chats', ({ more }) => {
  const file = writeVersion9(more);
  const { messages, sessions } = new ChatStore(file);
  expect(sessions.listSessions('w1')).toMatchObject([{ id: 's1', title: 'Old', preview: 'Hello', messageCount: 1 }]);
  const [message] = messages.getMessages('s1');
  expect(message).toMatchObject({ content: 'Hello', toolSteps: [], sources: [], error: false });
  // The stored relogin 'x' is neither 'claude' nor 'codex' and is therefore read as absent, like
  // the two columns that the update has just added as NULL.
  expect([message?.plan, message?.relogin, message?.thinking]).toEqual([undefined, undefined, undefined]);
  expect(read(file, 'PRAGMA user_version')).toEqual([13]);
});

test('an update that fails leaves the version that it reached, and the next use goes on from there', () => {
  // A view now answers to the name messages, and SQLite can't add a column to a view, so step ten
  // fails and is rolled back. This error does not count as damage, so the file is not put aside.
  const file = writeVersion9('ALTER TABLE messages RENAME TO kept; CREATE VIEW messages AS SELECT * FROM kept;');
  const chats = new ChatStore(file);
  expect(() => chats.sessions.listSessions('w1')).toThrow();
  expect(read(file, 'PRAGMA user_version')).toEqual([9]);
  const database = new DatabaseSync(file);
  database.exec('DROP VIEW messages; ALTER TABLE kept RENAME TO messages;');
  database.close();
  // The same store object is used again on purpose: the failed start left no open connection
  // behind, so this call opens the file anew and runs the steps from version 9.
  expect(chats.sessions.listSessions('w1')).toHaveLength(1);
  expect(read(file, 'PRAGMA user_version')).toEqual([13]);
});

test('the file of a newer version stays one', () => {
  const { file } = startChat();
  const database = new DatabaseSync(file);
  // All thirteen steps lie below 15, so none runs and none writes its own lower number over this
  // one.
  database.exec('PRAGMA user_version = 15');
  database.close();
  expect(new ChatStore(file).sessions.listSessions('w1')).toHaveLength(1);
  expect(read(file, 'PRAGMA user_version')).toEqual([15]);
});

test('a damaged file is kept aside, and new chats are possible', () => {
  const file = newFile();
  const damaged = 'no database at all '.repeat(400);
  writeFileSync(file, damaged);
  const { sessions } = new ChatStore(file);
  // The text has no SQLite header, so opening fails as "not a database". The store moves the file
  // away and repeats the work in a new one, within this same call and without an error for the
  // caller.
  expect(sessions.createSession({ workspaceId: 'w1', title: 'New' }).title).toBe('New');
  expect(sessions.listSessions('w1')).toHaveLength(1);
  expect(readFileSync(`${file}.unreadable`, 'utf8')).toBe(damaged);
});

test('chats lie in the one file: the latest after the end, all others at any time', () => {
  const { file, say, close } = startChat();
  // Copies the main file without its write-ahead log. Reading the original would prove nothing,
  // since SQLite would add what is still in the log.
  const withoutLog = () => {
    const copy = newFile();
    copyFileSync(file, copy);
    return read(copy, 'SELECT content FROM messages');
  };
  // 100,000 bytes fill about 25 pages of 4 KB, more than the 20 after which the log is written
  // into the file, so this message must arrive there without a close. 'Short' is too small for
  // that and is expected only after close().
  const long = 'x'.repeat(100_000);
  say('user', long);
  expect(withoutLog()).toEqual([long]);
  say('assistant', 'Short');
  close();
  expect(withoutLog()).toEqual([long, 'Short']);
  say('user', 'And then?');
  // The log is back because a use after close() opens the file again.
  expect(readdirSync(dirname(file))).toContain('agent.db-wal');
});

test('a clock that is set back changes no order', () => {
  const { say, contents, sessions, messages, sessionId } = startChat();
  say('user', 'A?');
  say('assistant', 'A.');
  // One hour back, so 'B?' gets an earlier time than 'A?' and 'A.'. Sorted by time, 'A?' would be
  // the last question and 'A.' the reply to replace; the insertion order gives 'B?' with no
  // replies.
  vi.useFakeTimers({ now: Date.now() - 3_600_000 });
  onTestFinished(() => void vi.useRealTimers());
  say('user', 'B?');
  expect(contents()).toEqual(['A?', 'A.', 'B?']);
  expect(sessions.listSessions('w1')[0]?.preview).toBe('B?');
  expect(messages.prepareRegenerate(sessionId)).toMatchObject({ prompt: 'B?', replaceAssistantIds: [] });
});

test('a message comes back as it was stored, and damage costs one field', () => {
  const { file, messages, sessionId } = startChat();
  const stored = messages.appendMessage({
    sessionId,
    role: 'assistant',
    content: 'Up 3 %',
    tools: ['qan_accounts'],
    toolSteps: [{ id: 't', name: 'qan_accounts', status: 'completed' }],
    sources: [{ id: 'tool:t', kind: 'qan', title: 'qan_accounts' }],
    plan: { title: 'Costs', steps: [{ title: 'Read', status: 'completed' }] },
    thinking: 'Hm',
    blocks: [{ type: 'metric' }],
    error: true,
    relogin: 'claude',
    elapsedMs: 12,
    tokens: 34,
    costUsd: 0.56,
  });
  expect(messages.getMessages(sessionId)).toEqual([stored]);
  const database = new DatabaseSync(file);
  // Three kinds of damage: a plan with a number as its title and no steps, valid JSON that is no
  // list, and JSON that breaks off. Each falls back alone, and the other fields stay as stored.
  database.exec(`UPDATE messages SET plan = '{"title":5}', tools = '{}', blocks = '[{"ty'`);
  database.close();
  expect(messages.getMessages(sessionId)).toEqual([{ ...stored, plan: undefined, tools: [], blocks: [] }]);
  // The foreign key refuses a message without its session, and appendMessage turns that error into
  // one for the user.
  expect(() => messages.appendMessage({ sessionId: 'gone', role: 'user', content: '' })).toThrow('has been deleted');
});

test('the list shows the latest words of each chat, the latest chat first', () => {
  const { sessions, say, sessionId } = startChat();
  // The clock is moved on by a second, and again before the messages, so that the order rests on
  // distinct times and not on how fast the test runs.
  vi.useFakeTimers({ now: Date.now() + 1000 });
  const other = sessions.createSession({ workspaceId: 'w1', title: ' \n', engine: 'codex', model: 'm' });
  sessions.createSession({ workspaceId: 'w1', title: 'Hidden', ephemeral: true });
  sessions.createSession({ workspaceId: 'w2', title: 'Elsewhere' });
  expect(sessions.listSessions('w1').map(session => session.id)).toEqual([other.id, sessionId]);
  vi.setSystemTime(Date.now() + 1000);
  say('user', 'Why?');
  // The emoji takes two UTF-16 units, so the text has 81. A cut at 80 would leave half a
  // character; the preview is expected to drop it whole.
  say('assistant', `${'x'.repeat(79)}💶`);
  expect(sessions.listSessions('w1')).toMatchObject([
    { id: sessionId, preview: 'x'.repeat(79), messageCount: 2 },
    { id: other.id, title: 'New chat', engine: 'codex', model: 'm', messageCount: 0 },
  ]);
  vi.useRealTimers();
});

test('the user chooses the title, whatever is proposed afterwards', () => {
  const { sessions, sessionId } = startChat();
  const title = () => sessions.listSessions('w1')[0]!.title;
  sessions.setAutoTitle(sessionId, 'Made');
  expect(title()).toBe('Made');
  sessions.renameSession(sessionId, 'y'.repeat(130));
  // A blank name changes nothing and does not hand the title back to the automatic one.
  sessions.renameSession(sessionId, '  ');
  sessions.setAutoTitle(sessionId, 'Made again');
  expect(title()).toBe('y'.repeat(120));
});

test('chats outlive their group, messages not their chat', () => {
  const { sessions, groups, messages, sessionId, say } = startChat();
  const { id } = groups.createGroup('w1', ' ');
  groups.renameGroup(id, 'Mine');
  sessions.setSessionGroup(sessionId, id);
  expect([groups.listGroups('w1')[0]?.name, sessions.listSessions('w1')[0]?.groupId]).toEqual(['Mine', id]);
  groups.deleteGroup(id);
  expect([groups.listGroups('w1'), sessions.listSessions('w1')[0]?.groupId]).toEqual([[], null]);
  say('user', 'Why?');
  // An unknown id among the others must not stop the deletion.
  sessions.deleteSessions([sessionId, 'unknown']);
  expect([sessions.listSessions('w1'), messages.getMessages(sessionId)]).toEqual([[], []]);
});

test('a new answer replaces all that followed the last question, or nothing', () => {
  const { messages, sessions, sessionId, say, contents } = startChat();
  expect(messages.prepareRegenerate(sessionId)).toBeNull();
  say('user', 'A?');
  say('assistant', 'A.');
  const userMessageId = say('user', 'B?');
  const replaceAssistantIds = [say('assistant', 'Failed'), say('assistant', 'B.')];
  expect(messages.prepareRegenerate(sessionId)).toEqual({ prompt: 'B?', userMessageId, replaceAssistantIds });

  const other = sessions.createSession({ workspaceId: 'w1', title: 'Other' }).id;
  const foreign = messages.appendMessage({ sessionId: other, role: 'assistant', content: 'C.' }).id;
  const answer = { sessionId, role: 'assistant' as const, content: 'Better' };
  // One id is a reply in another chat, the other a question in this one. Each comes last, after
  // the new reply is inserted and two old ones are deleted, so the unchanged contents below show
  // that all of it was rolled back.
  for (const id of [foreign, userMessageId]) {
    expect(() => messages.replaceAssistantMessages([...replaceAssistantIds, id], answer)).toThrow(
      'The original reply has changed and cannot be safely replaced',
    );
  }
  expect(contents()).toEqual(['A?', 'A.', 'B?', 'Failed', 'B.']);
  messages.replaceAssistantMessages(replaceAssistantIds, answer);
  expect(contents()).toEqual(['A?', 'A.', 'B?', 'Better']);
});
