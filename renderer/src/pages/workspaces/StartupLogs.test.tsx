/*
 * Tests how the log panel polls and how it scrolls, with a fake bridge and fake timers, so that
 * seconds pass at once. The first test holds each answer back and releases it by hand; the second
 * fakes the layout.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { StartupLogsPanel } from './StartupLogs.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

/**
 * Runs inside act, so that what timers and promises change is rendered before the next
 * expectation.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('asks again 1.2 s after each answer, and once after a failure', async () => {
  // Holds one resolver for each request, so its length counts the requests.
  const answers: ((text: string) => void)[] = [];
  window.qan = fakeBridge({
    'localEngine.getStartupLogs': () => new Promise(resolve => answers.push(resolve)),
  }).qan;
  const { rerender } = render(<StartupLogsPanel engineId="local" />);
  await wait(5000);
  expect(answers).toHaveLength(1);
  answers[0]!('first');
  await wait(1199);
  expect(answers).toHaveLength(1);
  await wait(1);
  expect(answers).toHaveLength(2);

  rerender(<StartupLogsPanel engineId="local" failed />);
  // The third request is already out when the second answer comes: the late text must not replace
  // the newer one.
  answers[1]!('late');
  answers[2]!('why it failed');
  await wait(5000);
  expect(answers).toHaveLength(3);
  expect(screen.getByRole('log').textContent).toBe('why it failed');
});

test('the end stays in sight however much comes, unless the user has scrolled away from it', async () => {
  let lines = 0;
  window.qan = fakeBridge({ 'localEngine.getStartupLogs': () => 'line\n'.repeat((lines += 100)) }).qan;
  render(<StartupLogsPanel engineId="local" />);
  const view = screen.getByRole('log');
  // Nothing is laid out here: a line is 10 px high.
  Object.defineProperty(view, 'clientHeight', { value: 200 });
  // 100 lines split into 101 pieces, so 1010 px; the next answer makes 2010, hence the 1000 below.
  Object.defineProperty(view, 'scrollHeight', { get: () => view.textContent.split('\n').length * 10 });
  await wait(0);
  const end = view.scrollTop;
  await wait(1200);
  expect(view.scrollTop).toBe(end + 1000);
  view.scrollTop -= 300;
  fireEvent.scroll(view);
  const place = view.scrollTop;
  await wait(1200);
  expect(view.scrollTop).toBe(place);
});
