import type { DashboardPanel } from '../DashboardPanel.ts';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { blankDashboard, differ, type ParsedDashboard } from '../parsedDashboard.ts';

const HISTORY_CAP = 100;

/** One open dashboard. Each change makes a new state; a snapshot never changes once it is made. */
export interface DashboardEditorState {
  /** Changes when a new one is stored for the first time; "" once it is deleted. */
  id: string;
  /** The working copy; null until one is loaded or started. */
  parsed: ParsedDashboard | null;
  /** As last loaded or saved. */
  original: ParsedDashboard | null;
  /** Open in the inspector; a new one isn't in the dashboard yet. */
  currentPanel: DashboardPanel | null;
  isEditing: boolean;
  /** Oldest first. */
  past: ParsedDashboard[];
  /** The next to redo first. */
  future: ParsedDashboard[];
  saving: boolean;
  /** Why the last write failed. */
  problem: unknown;
}

const EMPTY = { parsed: null, original: null, currentPanel: null, isEditing: false, past: [], future: [] };

export const initialState = (id = NEW_DASHBOARD_ID): DashboardEditorState => ({
  ...EMPTY,
  id,
  saving: false,
  problem: null,
});

export const hasChanges = ({ parsed, original }: DashboardEditorState) => differ(parsed, original);

export type Change = (state: DashboardEditorState) => DashboardEditorState;

export const initDashboard =
  (dashboard: ParsedDashboard): Change =>
  state => ({ ...state, parsed: dashboard, original: dashboard, past: [], future: [] });

/** What the engine has now. Edits made while it was on its way stay. */
export const setOriginal =
  (dashboard: ParsedDashboard): Change =>
  state => ({ ...state, original: dashboard, parsed: state.parsed ?? dashboard });

export const updatePanels =
  (panels: DashboardPanel[]): Change =>
  state =>
    withParsed(state, { ...(state.parsed ?? blankDashboard()), panels });

/**
 * What follows from the last edit by itself: it is saved, but undone together with that edit. Without an edit it is only
 * shown.
 */
export const settlePanels =
  (panels: DashboardPanel[]): Change =>
  state =>
    state.parsed && hasChanges(state) ? { ...state, parsed: { ...state.parsed, panels } } : state;

export const setCurrentPanel =
  (panel: DashboardPanel): Change =>
  state => {
    const panels = state.parsed?.panels ?? [];
    const isPresent = panels.some(({ id }) => id === panel.id);
    const next = isPresent ? updatePanels(replaced(panels, panel))(state) : state;
    return { ...next, currentPanel: panel, isEditing: true };
  };

export const commitCurrentPanel: Change = state => {
  const { currentPanel, parsed } = state;
  if (!currentPanel) return state;
  const panels = parsed?.panels ?? [];
  const isPresent = panels.some(({ id }) => id === currentPanel.id);
  return updatePanels(isPresent ? replaced(panels, currentPanel) : [...panels, currentPanel])(state);
};

export const clearCurrentPanel: Change = state => ({ ...state, currentPanel: null });

export const removePanel =
  (id: number): Change =>
  state =>
    state.parsed ? updatePanels(state.parsed.panels.filter(panel => panel.id !== id))(state) : state;

export const startEditing: Change = state => ({ ...state, isEditing: true });

export const undo: Change = state => {
  const { parsed, past, future } = state;
  const previous = past.at(-1);
  if (!previous || !parsed) return state;
  return {
    ...state,
    parsed: previous,
    past: past.slice(0, -1),
    future: [parsed, ...future].slice(0, HISTORY_CAP),
    currentPanel: null,
  };
};

export const redo: Change = state => {
  const { parsed, past, future } = state;
  const next = future[0];
  if (!next || !parsed) return state;
  return {
    ...state,
    parsed: next,
    past: [...past, parsed].slice(-HISTORY_CAP),
    future: future.slice(1),
    currentPanel: null,
  };
};

function withParsed(state: DashboardEditorState, next: ParsedDashboard): DashboardEditorState {
  const { parsed, past, future } = state;
  const changed = differ(next, parsed);
  return {
    ...state,
    parsed: next,
    past: changed && parsed ? [...past, parsed].slice(-HISTORY_CAP) : past,
    future: changed ? [] : future,
    isEditing: state.isEditing || differ(next, state.original),
  };
}

const replaced = (panels: DashboardPanel[], panel: DashboardPanel) =>
  panels.map(each => (each.id === panel.id ? panel : each));
