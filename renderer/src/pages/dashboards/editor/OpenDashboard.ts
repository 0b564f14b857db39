import { ApiError, RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { withStored } from '#page/api/changeStored.ts';
import { type Dashboard, DashboardService, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { errorKind, isOutOfReach, isRefusal, mayWorkLater } from '#page/api/errorKind.ts';
import { isSame } from '#page/api/isSame.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type Unstored, unstored } from '#page/api/unstored.ts';
import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import {
  differ,
  inOrder,
  isReadable,
  parseDashboard,
  type ParsedDashboard,
  serializeDashboard,
} from '../parsedDashboard.ts';
import { withOwnPanels } from '../withOwnPanels.ts';
import * as editor from './editorState.ts';
import { keepUnsaved, type UnsavedDashboard } from './unsavedDashboards.ts';

/** The engine refuses a dashboard without a name. */
const UNNAMED = 'Untitled';

/** After the last of several edits, in milliseconds. */
const AUTOSAVE_DELAY_MS = 900;
/** After a write that failed. */
const RETRY_DELAY_MS = 10_000;

/**
 * If a panel is stored as it was before our last write, then within this time a colleague's write has overwritten ours;
 * later they have taken the change back on purpose.
 */
const SAME_MOMENT_MS = 5000;
/** Without a new edit: whoever also insists on theirs would answer for ever. */
const MOST_REPEATS = 2;

/**
 * Edits that a read-only workspace has refused. They wait for their page, and only while the program runs: the user was
 * told that nothing has changed, and mustn't find them stored once the protection is off.
 */
export const protectedEdits = new Set<OpenDashboard>();

/** The same again would end the same way. */
const isFinal = (cause: unknown) => isRefusal(cause) && !mayWorkLater(cause);

/** The engine was never asked, or has refused: a dashboard that is the same is another, as one of the same template. */
const isNotDone = (cause: unknown) =>
  isRefusal(cause) || (isOutOfReach(cause) && !(cause instanceof ApiError && cause.wasSent));

/**
 * One open dashboard: its state, and the one who stores it. Edits are stored by themselves, again and again until the engine
 * has them, also once their page is gone; until then they are kept on this computer.
 */
export class OpenDashboard implements Unstored {
  #mayReplace: (() => Promise<boolean>) | undefined;
  #isReplaceable = false;
  #state: editor.DashboardEditorState;
  readonly #listeners = new Set<() => void>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #storing: Promise<void> | undefined;
  /** The edits that were sent last. */
  #tried: ParsedDashboard | null = null;
  /** As it was read last, until the user's hands are free for it. */
  #read: { dashboard: ParsedDashboard; at: number } | undefined;
  /** The panels that the engine held before the last write and after it. */
  #written = { before: [] as DashboardPanel[], after: [] as DashboardPanel[], at: -Infinity };
  #repeats = 0;
  /** The edits are of an earlier day, perhaps: what was changed since, here or elsewhere, is newer. */
  #isLate = false;
  /** What was sent as a new dashboard without an answer: the engine may have it. */
  #maybeMade: Dashboard | undefined;

  readonly isKept = true;
  readonly owner: string;
  /** Names it among all whose edits are kept. */
  readonly page: string;

  constructor(owner: string, id: string, page: string = crypto.randomUUID()) {
    this.owner = owner;
    this.page = page;
    this.#state = editor.initialState(id);
  }

  get name(): string {
    return this.#state.parsed?.name || i18n.t('bills:dashboard.untitled');
  }

  /** One that no page shows any more goes on until all is stored, or the next page of its dashboard takes it up. */
  get isShown(): boolean {
    return this.#mayReplace !== undefined;
  }

  /** For the page: `mayReplace` asks the user whether panels that can't be read may be replaced. */
  show(mayReplace: () => Promise<boolean>): void {
    this.#mayReplace = mayReplace;
    if (!protectedEdits.has(this)) return;
    // The protection may be off by now.
    this.#keep();
    void this.store();
  }

  hide(): void {
    this.#mayReplace = undefined;
  }

  readonly getState = (): editor.DashboardEditorState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** What the user does. */
  readonly edit = (change: editor.Change): void => {
    const { parsed } = this.#state;
    this.#change(change);
    if (this.#state.parsed !== parsed) this.#repeats = 0;
    this.#adopt();
  };

  /** Whether a mouse button is down. */
  hold(isHeld: boolean): void {
    if (isHeld === this.#state.isHeld) return;
    this.#set({ isHeld });
    this.#adopt();
  }

  /** Goes on with edits that were kept. */
  resume({ before, edited }: UnsavedDashboard): void {
    this.#isLate = true;
    this.#change(editor.initDashboard(before));
    this.#change(editor.startEditing);
    this.#change(editor.updatePanels(edited.panels));
    if (this.#state.id === NEW_DASHBOARD_ID) this.#maybeMade = this.#payload(edited);
  }

  /** Reads what is stored. It shows as soon as nothing here is unsaved or in the user's hands. */
  look(): Promise<null> {
    return this.#withStored(async found => {
      this.#read = { dashboard: parseDashboard(found), at: performance.now() };
      if (!this.#state.parsed) {
        this.#change(editor.initDashboard(this.#read.dashboard));
        this.#change(editor.startEditing);
      }
      this.#adopt();
      return null;
    });
  }

  /** Stores all edits at once. */
  async store(): Promise<void> {
    await this.#storing;
    // Those that were made while the last ones were on their way.
    if (editor.hasChanges(this.#state)) await this.#store();
  }

  async remove(): Promise<void> {
    await this.#storing;
    clearTimeout(this.#timer);
    const { id } = this.#state;
    try {
      // One that never reached the engine needs no more than to be forgotten.
      if (id !== NEW_DASHBOARD_ID) await DashboardService.deleteDashboard(id);
      this.#set({ id: '' });
    } finally {
      this.#storeSoon();
    }
  }

  #set(fields: Partial<editor.DashboardEditorState>): void {
    this.#change(state => ({ ...state, ...fields }));
  }

  #change(change: editor.Change): void {
    const before = this.#state;
    const now = change(before);
    this.#state = now;
    if (now.parsed !== before.parsed || now.original !== before.original || now.id !== before.id) this.#keep();
    for (const listener of this.#listeners) listener();
  }

  /** Keeps what is unsaved, and sees to it that it is stored. */
  #keep(): void {
    const { id, parsed, original } = this.#state;
    clearTimeout(this.#timer);
    protectedEdits.delete(this);
    if (!id || !parsed || !original || !editor.hasChanges(this.#state)) return this.#forget();
    unstored.add(this);
    keepUnsaved(this.page, { owner: this.owner, id, before: original, edited: parsed });
    this.#storeSoon();
  }

  #forget(): void {
    unstored.delete(this);
    keepUnsaved(this.page, null);
  }

  #storeSoon(): void {
    clearTimeout(this.#timer);
    const { parsed, refused } = this.#state;
    if (this.#storing || !unstored.has(this) || parsed === refused) return;
    const delay = parsed === this.#tried ? RETRY_DELAY_MS : AUTOSAVE_DELAY_MS;
    this.#timer = setTimeout(() => void this.#store(), delay);
  }

  #store(): Promise<void> {
    this.#storing ??= this.#write().finally(() => {
      this.#storing = undefined;
      this.#set({ saving: false });
      this.#storeSoon();
      this.#adopt();
    });
    return this.#storing;
  }

  async #write(): Promise<void> {
    // Gone, or left to a user who has signed out.
    if (!unstored.has(this)) return;
    const { id } = this.#state;
    clearTimeout(this.#timer);
    this.#tried = this.#state.parsed;
    this.#set({ saving: true });
    try {
      // The host sends everything to the workspace that is selected.
      if (this.owner && !this.owner.startsWith(`${await window.qan.workspace.getActive()} `)) return;
      await (id === NEW_DASHBOARD_ID ? this.#create() : this.#withStored(found => this.#put(found)));
      this.#set({ problem: null, refused: null });
    } catch (cause) {
      this.#set({ problem: cause, refused: isFinal(cause) ? this.#tried : null });
      if (cause instanceof RemoteReadOnlyError && this.#state.parsed === this.#tried) {
        this.#forget();
        protectedEdits.add(this);
      }
      if (errorKind(cause) !== 'not-found') return;
      // There is nothing left that the edits could be put into.
      this.#forget();
      void queryClient.invalidateQueries({ queryKey: qk.dashboards.all() });
    }
  }

  /** Reads and writes of one dashboard follow one another, also those of another page that shows it. */
  #withStored<Answer>(use: (found: Dashboard) => Promise<Answer>): Promise<Answer> {
    const { id } = this.#state;
    const read = async () => (await DashboardService.getDashboard(id)).data?.dashboard;
    return withStored([...qk.dashboards.detail(), id], read, found => {
      this.#set({ isUnreadable: !isReadable(found) });
      return use(found);
    });
  }

  /** The engine only stores whole dashboards: what others have changed since is read just before, and stays. */
  async #put(found: Dashboard): Promise<void> {
    if (!isReadable(found) && !(await this.#isReplaced())) return;
    const stored = parseDashboard(found);
    const { original } = this.#state;
    for (const panel of this.#state.parsed!.panels) {
      const taken = stored.panels.find(({ id }) => id === panel.id);
      // If both are equal, this one was stored already, and only the answer was lost.
      if (!taken || isSame(taken, panel) || original!.panels.some(({ id }) => id === panel.id)) continue;
      this.#change(editor.renumberPanel(panel.id, editor.freePanelId(this.#state, stored.panels)));
    }
    const parsed = this.#state.parsed!;
    this.#tried = parsed;
    const own = withOwnPanels(original!.panels, parsed.panels, this.#withLastWrite(stored, performance.now()));
    const panels = this.#isLate ? inOrder(withOwnPanels(original!.panels, stored.panels, own)) : own;
    await DashboardService.updateDashboard(this.#state.id, serializeDashboard({ ...stored, panels }));
    this.#written = { before: stored.panels, after: panels, at: performance.now() };
    this.#read = undefined;
    this.#isLate = false;
    this.#change(editor.setOriginal(parsed));
  }

  async #isReplaced(): Promise<boolean> {
    if (this.#isReplaceable) return true;
    if (!this.#mayReplace) throw new Error(i18n.t('bills:dashboard.unreadable.title'));
    this.#isReplaceable = await this.#mayReplace();
    if (!this.#isReplaceable) {
      this.#change(editor.clearCurrentPanel);
      this.#change(editor.initDashboard(this.#state.original!));
    }
    return this.#isReplaceable;
  }

  async #create(): Promise<void> {
    const parsed = this.#state.parsed!;
    const earlier = this.#maybeMade;
    const made = earlier && (await findEqual(earlier));
    if (made) return this.#set({ id: made, original: { ...parsed, panels: parseDashboard(earlier).panels } });
    this.#maybeMade = this.#payload(parsed);
    const answer = await DashboardService.addDashboard(this.#maybeMade).catch((cause: unknown) => {
      if (isNotDone(cause)) this.#maybeMade = undefined;
      throw cause;
    });
    const id = answer.data?.dashboardSum?.id;
    // Without an id in the answer it is stored all the same: the list shows it, and another attempt would make a second.
    this.#set({ id: id ?? '', original: parsed });
  }

  #payload(dashboard: ParsedDashboard): Dashboard {
    return serializeDashboard({ ...dashboard, id: NEW_DASHBOARD_ID, name: dashboard.name || UNNAMED });
  }

  /** Others may have changed it: that shows unless something here is unsaved or in the user's hands. */
  #adopt(): void {
    const { original, currentPanel, isHeld } = this.#state;
    if (!this.#read || !original || currentPanel || isHeld || this.#storing || editor.hasChanges(this.#state)) return;
    const { dashboard, at } = this.#read;
    this.#read = undefined;
    if (!differ(dashboard, { ...original, name: original.name || UNNAMED })) return;
    this.#change(editor.adoptDashboard(dashboard));
    const panels = this.#withLastWrite(dashboard, at);
    if (isSame(panels, dashboard.panels)) return;
    this.#repeats += 1;
    this.#set({ parsed: { ...dashboard, panels } });
  }

  /** The panels as they were read, but with our last write where a colleague has overwritten it at the same moment. */
  #withLastWrite({ panels }: ParsedDashboard, readAt: number): DashboardPanel[] {
    const { before, after, at } = this.#written;
    if (readAt - at > SAME_MOMENT_MS || this.#repeats >= MOST_REPEATS) return panels;
    // What the colleague has changed in that moment stays, too.
    return inOrder(withOwnPanels(before, panels, withOwnPanels(before, after, panels)));
  }
}

/** The id of a stored dashboard with the same name and panels. */
async function findEqual({ name, panels }: Dashboard): Promise<string | undefined> {
  const list = (await DashboardService.listDashboards()).data?.dashboards ?? [];
  for (const { id } of list.filter(each => each.name === name)) {
    if ((await DashboardService.getDashboard(id)).data?.dashboard?.panels === panels) return id;
  }
  return undefined;
}
