/*
 * Checks the editor's state changes as plain functions, without an engine or a page. run() loads
 * one saved dashboard with panels 1 and 2 and applies changes in order, so each test begins with
 * an empty history and nothing unsaved. The results are read from the panel ids, the lengths of
 * past and future, and hasChanges.
 */
import { expect, test } from 'vitest';
import { createNewPanel, nextPanelId } from '../DashboardPanel.ts';
import { blankDashboard } from '../parsedDashboard.ts';
import * as editor from './editorState.ts';

const panel = (id: number, title = 'Panel') => ({ ...createNewPanel(id, []), title });
const saved = { ...blankDashboard('Costs'), id: 'd1', panels: [panel(1), panel(2)] };
const run = (...changes: ((state: editor.DashboardEditorState) => editor.DashboardEditorState)[]) =>
  changes.reduce((state, change) => change(state), editor.initDashboard(saved)(editor.initialState()));
const ids = ({ parsed }: editor.DashboardEditorState) => parsed?.panels.map(({ id }) => id);

test('undo and redo walk through the edits; an edit that changes nothing is none', () => {
  const edited = run(editor.removePanel(1), editor.removePanel(2));
  expect([ids(edited), edited.past.length, editor.hasChanges(edited)]).toEqual([[], 2, true]);

  const back = editor.undo(editor.undo(edited));
  expect([ids(back), editor.hasChanges(back), back.future.length]).toEqual([[1, 2], false, 2]);
  // A clone has other objects but equal content, so no undo step is added and the two steps to
  // redo survive.
  const equal = editor.updatePanels(structuredClone(saved.panels))(back);
  expect([equal.past.length, equal.future.length]).toEqual([0, 2]);
  expect(ids(editor.redo(equal))).toEqual([2]);
  // A real edit after an undo drops what could be redone.
  expect(editor.removePanel(2)(editor.undo(edited)).future).toEqual([]);
});

test('a panel that is taken back returns with one step, though the grid has closed its gap', () => {
  // Settling changes the panels without a step in past, so one undo goes straight back to before
  // the removal.
  const closed = run(editor.removePanel(1), editor.settlePanels([panel(2, 'Moved up')]));
  expect([editor.hasChanges(closed), ids(editor.undo(closed))]).toEqual([true, [1, 2]]);
});

test('undoing past a save is a change again', () => {
  const edited = run(editor.removePanel(1));
  // Saving moves only the original and leaves past alone, so undo afterwards differs from what is
  // stored.
  const stored = editor.setOriginal(edited.parsed!)(edited);
  expect(editor.hasChanges(stored)).toBe(false);
  expect(editor.hasChanges(editor.undo(stored))).toBe(true);
});

test('edits made while a save was on its way stay, and are still to be saved', () => {
  const sent = run(editor.removePanel(1));
  // Panel 2 goes after the copy with [2] was sent. The save makes [2] the original, while the
  // working copy stays empty.
  const state = editor.setOriginal(sent.parsed!)(editor.removePanel(2)(sent));
  expect([ids(state), editor.hasChanges(state)]).toEqual([[], true]);
});

test('the last hundred edits can be undone', () => {
  // The 101 edits push 101 earlier states: the saved one, then Title 0 to Title 99. The cap drops
  // the oldest, which leaves Title 0 first.
  const renames = Array.from({ length: 101 }, (_, index) => editor.setCurrentPanel(panel(1, `Title ${index}`)));
  const { past } = run(...renames);
  expect([past.length, past[0]?.panels[0]?.title]).toEqual([100, 'Title 0']);
});

test('a new panel reaches the dashboard with its commit, as one step', () => {
  // Panel 3 isn't in the dashboard yet, so both calls only replace the current panel and add no
  // step.
  const adding = run(editor.setCurrentPanel(panel(3)), editor.setCurrentPanel(panel(3, 'Named')));
  expect([ids(adding), adding.past.length]).toEqual([[1, 2], 0]);
  const added = editor.commitCurrentPanel(adding);
  expect([ids(added), added.past.length, added.parsed?.panels[2]?.title]).toEqual([[1, 2, 3], 1, 'Named']);
});

test.each([
  { beside: 'nothing', widths: [], at: { x: 0, y: 0 } },
  { beside: 'two panels', widths: [8, 8], at: { x: 16, y: 4 } },
  { beside: 'a full row, below its tallest', widths: [8, 8, 8], at: { x: 0, y: 13 } },
])('a new panel goes beside $beside', ({ widths, at }) => {
  // Heights are 7, 8 and 9 from y 4, so a full row ends at 4 + 9 = 13, where the new panel starts.
  const row = widths.map((w, index) => ({ ...panel(index + 1), gridPos: { x: 8 * index, y: 4, w, h: 7 + index } }));
  expect(createNewPanel(nextPanelId(row), row)).toMatchObject({
    id: widths.length + 1,
    gridPos: { ...at, w: 8, h: 6 },
  });
});
