/*
 * Checks how a turn is drawn: its error, its activity, long answers, blocks of odd shape and
 * proposals. The tests build a turn from answer, which fills in what they don't name, and render
 * it again with or without live to go from working to finished while the component keeps its
 * state. No language is set here, and the texts are looked up in Chinese.
 */
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import type { AgentBlock } from '#bridge/agent.ts';
import type { Turn } from '../chat/turns.ts';
import { splitAssistantError } from './splitAssistantError.ts';
import { TurnMessage } from './TurnMessage.tsx';

const answer = (turn: Partial<Turn>): Turn => ({ role: 'assistant', text: '', tools: [], blocks: [], ...turn });
/**
 * A turn rendered with this is still being written; one without it is finished.
 */
const live = { startedAt: Date.now() };

// The sign splits the text only when the turn has failed. What stands before it is the answer, and
// all that follows, further paragraphs included, is the error: "Up." and "Cut off\n\nTwice" in the
// second case.
test.each([
  { case: 'an error alone', text: '⚠️ No key', error: true, is: { answer: '', systemError: 'No key' } },
  {
    case: 'half an answer',
    text: 'Up.\n\n⚠️ Cut off\n\nTwice',
    error: true,
    is: { answer: 'Up.', systemError: 'Cut off\n\nTwice' },
  },
  { case: 'an answer that warns', text: 'a\n\n⚠️ b', error: false, is: { answer: 'a\n\n⚠️ b' } },
  { case: 'an error without its sign', text: 'No key', error: true, is: { answer: 'No key' } },
])('an error stands apart from the answer: $case', ({ is, ...turn }) => expect(splitAssistantError(turn)).toEqual(is));

test('the activity opens while the agent works and closes with the answer, until the user decides', async () => {
  const working = answer({ tools: ['qan_bills'], toolSteps: [{ id: '1', name: 'qan_bills', status: 'running' }] });
  const { rerender } = render(<TurnMessage turn={working} live={live} />);
  // Looked up anew at each call, as the first button of the message, which is the one that opens
  // the activity.
  const trigger = () => screen.getAllByRole('button')[0]!;
  expect(trigger().textContent).toBe('查询数据中');
  // Reads the attribute where the test's DOM doesn't offer ariaExpanded as a property.
  expect(trigger().ariaExpanded ?? trigger().getAttribute('aria-expanded')).toBe('true');

  // The first words of the answer close the activity, although the turn is still live and its tool
  // still marked as running.
  rerender(<TurnMessage turn={{ ...working, text: 'Up' }} live={live} />);
  expect(trigger().textContent).toBe('处理过程');
  expect(trigger().getAttribute('aria-expanded')).toBe('false');

  // This click opens it again, and from here on the end of the turn must not close it.
  await userEvent.click(trigger());
  rerender(<TurnMessage turn={{ ...working, text: 'Up' }} />);
  expect(trigger().getAttribute('aria-expanded')).toBe('true');
});

test('only a finished answer of more than 1200 characters is folded', async () => {
  // Exactly 1200 is still shown whole; the limit has to be passed.
  const { rerender } = render(<TurnMessage turn={answer({ text: 'x'.repeat(1200) })} />);
  expect(screen.queryByText('展开完整回答')).toBeNull();
  const long = answer({ text: 'x'.repeat(1201) });
  // One character more would fold the answer, but not while it is being written.
  rerender(<TurnMessage turn={long} live={live} />);
  expect(screen.queryByText('展开完整回答')).toBeNull();
  rerender(<TurnMessage turn={long} />);
  await userEvent.click(screen.getByText('展开完整回答'));
  expect(screen.getByText('收起')).toBeTruthy();
});

test('blocks show what they hold, whatever that is', () => {
  // The cast lets in what the types forbid, such as null in place of an item or block and a table
  // without columns or rows.
  const blocks = [
    { type: 'metric', items: [{ label: 'Cost', value: { net: 5 }, delta: -12.5 }, null] },
    { type: 'table', columns: [{ key: 'a', label: 'A' }], rows: [{ a: 0 }, {}, { a: ['x'] }] },
    { type: 'table' },
    { type: 'markdown', text: 'later' },
    null,
  ] as unknown as AgentBlock[];
  const { container } = render(<TurnMessage turn={answer({ blocks })} />);
  expect(container.textContent).toContain('{"net":5}▲ 12.5');
  // Zero is shown and not taken for missing, an absent value leaves its cell empty, and a list
  // appears as JSON.
  expect(screen.getAllByRole('cell').map(cell => cell.textContent)).toEqual(['0', '', '["x"]']);
  // The bare table and the null block each get the notice, and neither keeps the other blocks from
  // being drawn.
  expect(screen.getAllByText('（无法渲染的内容块）')).toHaveLength(2);
});

test('a proposal can only be read where nobody carries it out', () => {
  const proposal: AgentBlock = {
    type: 'proposal',
    kind: 'allocation',
    proposalId: 'p',
    title: 'Create units',
    summary: 'Two',
    apply: { kind: 'allocation', accounts: [] },
  };
  // The message gets nothing but the turn, so no one here can carry out the proposal: both buttons
  // are drawn but disabled, and a notice tells where to go.
  render(<TurnMessage turn={answer({ blocks: [proposal] })} />);
  expect(screen.getByText('请在成本分摊页面打开助手后确认并应用。')).toBeTruthy();
  for (const name of ['拒绝', '确认创建']) {
    expect(screen.getByRole('button', { name })).toHaveProperty('disabled', true);
  }
});
