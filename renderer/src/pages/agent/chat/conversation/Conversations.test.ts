/*
 * Plays conversations against a scripted agent host and checks what a page shows of them. Each
 * `openPage` builds a separate `Conversations` on the agent it is given, so two calls with one
 * host stand for two page loads that share nothing but that host. The script passed to
 * `startPlayedAgent` decides what is said and, through promises that the test resolves, when a run
 * may end. An `expect` straight after a call checks what must hold synchronously, while
 * `expect.poll` waits for what comes back from the host.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Bridge } from '#bridge/index.ts';
import { unstored } from '#page/api/unstored.ts';
import { AiSwitch } from '#page/app/context/AiSwitch.ts';
import { type Play, startPlayedAgent } from '#page/dev/playedAgent.ts';
import type { Conversation } from './Conversation.ts';
import { Conversations } from './Conversations.ts';
import type { Question } from './question.ts';

/** A page that has just been loaded. */
const openPage = ({ agent }: Bridge, ai: Pick<AiSwitch, 'get' | 'subscribe'> = new AiSwitch(agent)) =>
  new Conversations({
    agent,
    ai,
    clock: { now: () => Date.now(), soon: then => void setTimeout(then) },
    language: () => 'en',
    currency: () => 'USD',
  });

/**
 * Text, prompt and title are one string, so a script can branch on the same word that the test
 * finds in the turns. The default `asker` refuses with `takeBack` returning false; tests that care
 * about returned questions pass their own.
 */
const question = (text: string, more: Partial<Question> = {}): Question => ({
  text,
  prompt: text,
  title: text,
  attachments: [],
  asker: { takeBack: () => false, fail: () => undefined },
  ...more,
});
/**
 * Questions and answers in turn, including the answer still being written, because `Transcript`
 * appends it to its turns.
 */
const said = (conversation: Conversation) => conversation.get().turns.map(({ text }) => text);
const queued = (conversation: Conversation) => conversation.get().queue.map(({ text }) => text);

test('questions asked during an answer follow one by one, also with two chats on one conversation', async () => {
  const first = Promise.withResolvers<void>();
  const asked: string[] = [];
  const host = await startPlayedAgent(async ({ prompt, say }) => {
    asked.push(prompt);
    if (prompt === 'one') await first.promise;
    say(`re ${prompt}`);
  });
  const page = openPage(host);
  const conversation = page.begin();
  page.show(conversation);
  // Before the page knows whether AI is on.
  conversation.ask(question('one'));
  // `ask` returns before the agent is reached, so the question is still on its way here.
  expect(asked).toEqual([]);
  await expect.poll(() => asked).toEqual(['one']);

  // Once the session exists, `of` finds the conversation that `onCreated` registered under its id.
  // Both names therefore stand for one object with one queue, and the order of the two calls below
  // is the order of the answers.
  const other = page.of(conversation.get().sessionId!);
  page.show(other);
  other.ask(question('two'));
  conversation.ask(question('three'));
  expect(queued(conversation)).toEqual(['two', 'three']);
  // Who leaves the page now is told what would be lost.
  expect([...unstored].map(({ name }) => name)).toEqual([expect.stringMatching(/two\n.*three$/)]);
  // Until now the run of 'one' was held open, which is what kept the other two in the queue.
  first.resolve();
  await expect.poll(() => said(other)).toEqual(['one', 're one', 'two', 're two', 'three', 're three']);
  expect(asked).toEqual(['one', 'two', 'three']);
  expect([...unstored]).toEqual([]);
});

/** A conversation that has been answered once. */
async function answeredOnce(page: Conversations, text = 'hello') {
  // A numeric `elapsedMs` on the last turn serves as the sign that the answer has ended. The
  // conversation stays shown until the caller uses `hide`. Scripts recognise this first question
  // by its default text 'hello' and let its run end at once.
  const conversation = page.begin();
  const hide = page.show(conversation);
  conversation.ask(question(text));
  await expect.poll(() => conversation.get().turns.at(-1)?.elapsedMs).toBeTypeOf('number');
  return { conversation, hide, sessionId: conversation.get().sessionId! };
}

test('a question right after Stop is answered once the host has wound the run down, and apart from it', async () => {
  // Keeps the run alive on the host after Stop, so the test can look at the time between the two.
  const wound = Promise.withResolvers<void>();
  const host = await startPlayedAgent(async ({ prompt, say, stopped }) => {
    say(`re ${prompt}`);
    if (prompt !== 'long') return;
    await stopped;
    say(', late');
    await wound.promise;
  });
  const { conversation } = await answeredOnce(openPage(host));
  conversation.ask(question('long'));
  // What was typed meanwhile returns to the input.
  const given: string[] = [];
  // `push` returns the new length, so this `takeBack` accepts whatever it is given.
  const asker = { takeBack: ({ text }: Question) => given.push(text) > 0, fail: () => undefined };
  for (const text of ['no, May', 'and June']) conversation.ask(question(text, { asker }));
  await expect.poll(() => said(conversation).at(-1)).toBe('re long');
  conversation.stop();
  // Stop clears the live answer and the queue at once, without waiting for the host. The two
  // waiting questions come back in a single call, joined by a line break.
  expect(conversation.get()).toMatchObject({ live: null, queue: [] });
  expect(given).toEqual(['no, May\nand June']);
  conversation.ask(question('next'));
  await expect.poll(() => said(conversation).at(-1)).toBe('re long, late');
  // Although nothing is live any more, 'next' must wait: the stopped run is still speaking, and
  // its late words belong to its own answer.
  expect(queued(conversation)).toEqual(['next']);

  wound.resolve();
  // The slice skips 'hello' and its answer.
  await expect.poll(() => said(conversation).slice(2)).toEqual(['long', 're long, late', 'next', 're next']);
});

test('Stop before a question is sent gives it back together with those that were asked behind it', async () => {
  const { conversation } = await answeredOnce(openPage(await startPlayedAgent(({ say }) => say('An answer'))));
  const given: string[] = [];
  const asker = { takeBack: ({ text }: Question) => given.push(text) > 0, fail: () => undefined };
  for (const text of ['May', 'and June']) conversation.ask(question(text, { asker }));
  // 'May' has already left the queue to be sent, so only the one behind it is listed. No `await`
  // stands between asking and stopping, hence Stop comes before the sending can go on, and both
  // texts return together in their order.
  expect(queued(conversation)).toEqual(['and June']);
  conversation.stop();
  expect(given).toEqual(['May\nand June']);
});

test('a question that is sent while AI is being switched off returns to the input', async () => {
  const host = await startPlayedAgent(({ say }) => say('An answer'));
  // This switch reports AI as on for good and never notifies, so the page still sends after the
  // host has been switched off, and the refusal has to come from there.
  const page = openPage(host, { get: () => ({ ready: true, enabled: true, error: null }), subscribe: () => () => {} });
  const { conversation } = await answeredOnce(page);
  await host.agent.engines.setEnabled(false);
  const takeBack = vi.fn<Question['asker']['takeBack']>(() => true);
  conversation.ask(question('lost?', { asker: { takeBack, fail: () => undefined } }));
  await expect.poll(() => takeBack.mock.calls.length).toBe(1);
  // The refused question has left no turn behind.
  expect(said(conversation)).toEqual(['hello', 'An answer']);
});

test('a question that the host refuses for another run waits for its end', async () => {
  const host = await startPlayedAgent(({ prompt, say }) => say(`re ${prompt}`));
  const { conversation, sessionId } = await answeredOnce(openPage(host));
  const page = openPage(host);
  const elsewhere = page.of(sessionId);
  page.show(elsewhere);
  // The second page must have read the stored turns before both ask, so that the two start from
  // the same state.
  await expect.poll(() => said(elsewhere)).toEqual(said(conversation));
  conversation.ask(question('mine'));
  // Each page has its own queue and sends without knowing of the other. The host takes 'mine'
  // first, and 'yours' has to be tried again after that run. In the end both pages list both
  // questions.
  elsewhere.ask(question('yours'));
  const all = ['hello', 're hello', 'mine', 're mine', 'yours', 're yours'];
  await expect.poll(() => said(elsewhere)).toEqual(all);
  await expect.poll(() => said(conversation)).toEqual(all);
});

test('a page that is loaded in mid-answer shows it from its beginning, once, and takes over its end', async () => {
  let run: Play | undefined;
  // One resolver for each run after 'hello', in the order of their start; `shift` ends the oldest.
  const ends: (() => void)[] = [];
  const host = await startPlayedAgent(async play => {
    run = play;
    // The pieces repeat themselves, so a part that is joined twice or dropped shows up in the
    // text.
    play.say('a b a', ' b');
    if (play.prompt !== 'hello') await new Promise<void>(resolve => ends.push(resolve));
  });
  const { conversation, sessionId } = await answeredOnce(openPage(host));
  conversation.ask(question('long'));
  await expect.poll(() => said(conversation).at(-1)).toBe('a b a b');

  const page = openPage(host);
  const reopened = page.of(sessionId);
  // One piece arrives before the page shows the conversation and one while it is loading. Each
  // must count once, whether it comes as an event or within the host's snapshot: 'a b a b' and two
  // times ' c'.
  run!.say(' c');
  page.show(reopened);
  run!.say(' c');
  await expect.poll(() => said(reopened)).toEqual(['hello', 'a b a b', 'long', 'a b a b c c']);
  run!.say(' c');
  await expect.poll(() => said(reopened).at(-1)).toBe('a b a b c c c');
  expect(page.get().running).toEqual([sessionId]);
  ends.shift()!();
  await expect.poll(() => reopened.get().live).toBeNull();
  await expect.poll(() => reopened.get().turns.at(-1)!.id).toBeTypeOf('string');
  expect(said(reopened)).toEqual(said(conversation));

  // While an answer is written anew, the one that it replaces is gone, whoever looks.
  void reopened.regenerate();
  await expect.poll(() => said(reopened).slice(2)).toEqual(['long', 'a b a b']);
  const third = openPage(host);
  third.show(third.of(sessionId));
  await expect.poll(() => said(third.of(sessionId)).slice(2)).toEqual(['long', 'a b a b']);
  ends.shift()!();
  await expect.poll(() => third.of(sessionId).get().live).toBeNull();
});

test('what the agent waits for is still asked after the page was loaded again, and answered once', async () => {
  const host = await startPlayedAgent(async ({ prompt, say, options }) => {
    if (prompt === 'hello') return say('hi');
    const request = { promptId: 'p1', kind: 'form' as const, title: 'How many?', message: '', fields: [] };
    // The run waits here for the user's input, then says the response as JSON, which lets the test
    // see that it reached the agent unchanged.
    say(JSON.stringify(await options.requestInput(request)));
  });
  const { conversation, sessionId } = await answeredOnce(openPage(host));
  conversation.ask(question('ask me'));
  await expect.poll(() => conversation.get().prompts).toMatchObject([{ promptId: 'p1' }]);
  const page = openPage(host);
  const reopened = page.of(sessionId);
  page.show(reopened);
  await expect.poll(() => reopened.get().prompts).toMatchObject([{ promptId: 'p1' }]);
  const response = { action: 'accept' as const, values: { count: 3, sure: false } };
  await reopened.respond('p1', response);
  // The prompt is gone as soon as `respond` has settled, so it cannot be answered a second time
  // from this page.
  expect(reopened.get().prompts).toEqual([]);
  await expect.poll(() => said(reopened).at(-1)).toBe(JSON.stringify(response));
});

test('answers go on in conversations that nobody looks at, each with its own figures', async () => {
  const runs: Record<string, Play & { end: () => void }> = {};
  const host = await startPlayedAgent(async play => {
    if (play.prompt === 'hello') return play.say('hi');
    const { promise, resolve } = Promise.withResolvers<void>();
    runs[play.prompt] = { ...play, end: resolve };
    play.say(play.prompt);
    // The token count is the length of the prompt, 1 for 'a' and 2 for 'bb', so figures that land
    // in the wrong conversation are noticed.
    play.options.onUsage({ totalTokens: play.prompt.length });
    await promise;
  });
  const page = openPage(host);
  await answeredOnce(page);
  const [a, b] = [page.begin(), page.begin()];
  const leave = page.show(a);
  a.ask(question('a'));
  // Left while its session is still being made.
  leave();
  page.show(b);
  b.ask(question('bb'));
  await expect.poll(() => page.get().running.length).toBe(2);
  await expect
    .poll(() => [said(a), said(b)])
    .toEqual([
      ['a', 'a'],
      ['bb', 'bb'],
    ]);
  a.ask(question('later'));
  expect(queued(a)).toEqual(['later']);
  runs.a!.say('!');
  runs.a!.end();
  runs.bb!.end();
  // The three are 'hello', 'a' and 'bb'. The run of 'later' is never released, so its answer is
  // still open when the last check reads it.
  await expect.poll(() => page.get().endedRuns).toBe(3);
  expect([a, b].map(each => each.get().turns[1])).toMatchObject([
    { text: 'a!', tokens: 1 },
    { text: 'bb', tokens: 2 },
  ]);
  // What waits there goes on as well.
  await expect.poll(() => said(a)).toEqual(['a', 'a!', 'later', 'later']);
});

test('a question that cannot be sent goes back to where it was typed, else it waits with those behind it', async () => {
  const host = await startPlayedAgent(({ say }) => say('yes'));
  const { conversation, sessionId } = await answeredOnce(openPage(host));
  // Without its session the host can no longer take a question for this conversation.
  await host.agent.sessions.remove(sessionId);
  const failures: string[] = [];
  const given: string[] = [];
  const asker = {
    // True for the first text only: 'lost?' is taken back, and 'kept' is refused later.
    takeBack: ({ text }: Question) => given.push(text) === 1,
    fail: (step: string) => void failures.push(step),
  };
  conversation.ask(question('lost?', { asker }));
  await expect.poll(() => given).toEqual(['lost?']);
  await expect.poll(() => said(conversation)).toEqual([]);
  // A question that was taken back leaves nothing to wait for, so the conversation is not paused.
  expect(conversation.get()).toMatchObject({ live: null, queue: [], isPaused: false });

  conversation.ask(question('kept', { asker }));
  conversation.ask(question('behind', { asker }));
  await expect.poll(() => conversation.get().isPaused).toBe(true);
  // 'kept' returns to the head of the queue, ahead of 'behind'. There are two failures, one for
  // 'lost?' and one for 'kept'; the pause keeps 'behind' from being tried.
  expect([queued(conversation), failures]).toEqual([
    ['kept', 'behind'],
    ['send', 'send'],
  ]);
});

test('switching AI off ends every answer and empties every queue', async () => {
  let stops = 0;
  const host = await startPlayedAgent(async ({ prompt, say, stopped }) => {
    say('…');
    if (prompt === 'hello') return;
    await stopped;
    stops += 1;
  });
  const ai = new AiSwitch(host.agent);
  const page = openPage(host, ai);
  const { conversation: hidden, hide } = await answeredOnce(page);
  const { conversation } = await answeredOnce(page);
  for (const each of [hidden, conversation]) {
    each.ask(question('long'));
    each.ask(question('next'));
  }
  hide();
  // Both runs must be under way before AI goes off, otherwise `stops` could not reach 2.
  await expect.poll(() => page.get().running.length).toBe(2);
  await host.agent.engines.setEnabled(false);
  // The subscription in `Conversations` stops each conversation it knows, also the hidden one. The
  // queues empty even though the default asker takes nothing back.
  await expect.poll(() => [queued(hidden), queued(conversation)]).toEqual([[], []]);
  await expect.poll(() => stops).toBe(2);
  await expect.poll(() => ai.get().enabled).toBe(false);
  conversation.ask(question('in vain'));
  expect(queued(conversation)).toEqual([]);
});

test('who comes back while the files of a question are read finds the question in its place', async () => {
  const host = await startPlayedAgent(({ prompt, say }) => say(`re ${prompt}`));
  const { sessionId } = await answeredOnce(openPage(host));
  // Only the first read of the session fails. The page thus starts with a failure and without the
  // stored turns, which showing it again has to fetch.
  vi.spyOn(host.agent.sessions, 'get').mockRejectedValueOnce(new Error('Busy'));
  vi.spyOn(console, 'warn').mockReturnValue();
  // Runs after a failed test too, so the spies do not reach into others.
  onTestFinished(() => void vi.restoreAllMocks());
  const page = openPage(host);
  const conversation = page.of(sessionId);
  const hide = page.show(conversation);
  await expect.poll(() => conversation.get().failure).not.toBeNull();
  const pdf = {
    id: '1',
    kind: 'doc',
    dataUrl: 'data:,',
    text: '',
    mediaType: 'application/pdf',
    name: 'a.pdf',
  } as const;
  conversation.ask(question('more', { attachments: [pdf], engine: 'codex' }));
  // Hiding and showing follow without a pause, while the attachment is still being read. The
  // stored turns that then load must go before the pending question and not replace it.
  hide();
  page.show(conversation);
  await expect.poll(() => said(conversation)).toEqual(['hello', 're hello', 'more', 're more']);
});
