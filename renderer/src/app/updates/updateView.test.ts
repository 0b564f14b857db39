/*
 * Checks which message and which offer follow from a state, and how progress is rounded.
 */
import { expect, test } from 'vitest';
import type { UpdateState } from '#bridge/updates.ts';
import { downloadedPercent, isUpdateActive, updateMessage } from './updateView.ts';

/**
 * The base has neither `latest` nor `checkedAt`, so each case names all that matters to it.
 */
const state = (patch: Partial<UpdateState>): UpdateState => ({
  phase: 'idle',
  current: '1.0.0',
  enabled: true,
  ...patch,
});

// The first two cases differ in what failed: a failed check offers nothing even with a known
// version, a failed download still does.
test.each<{ is: Partial<UpdateState>; message: string; offered: boolean }>([
  { is: { phase: 'error', error: 'check', latest: '2.0.0' }, message: 'failed', offered: false },
  { is: { phase: 'error', error: 'download' }, message: 'failed', offered: true },
  { is: { phase: 'downloading' }, message: 'available', offered: true },
  { is: { phase: 'ready' }, message: 'ready', offered: true },
  { is: { checkedAt: 1 }, message: 'current', offered: false },
  { is: { latest: '2.0.0' }, message: 'hint', offered: false },
])('$is reads "$message"', ({ is, message, offered }) => {
  expect([updateMessage(state(is)), isUpdateActive(state(is))]).toEqual([`updates.${message}`, offered]);
});

test('a download is never all there before it is ready', () => {
  // 0.999 * 100 is 99.9; rounding to the nearest would already show 100.
  expect(downloadedPercent(state({ phase: 'downloading', progress: 0.999 }))).toBe(99);
});
