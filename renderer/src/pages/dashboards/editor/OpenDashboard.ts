import { withStored } from '#page/api/changeStored.ts';
import { type Dashboard, DashboardService, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { isRefusal, mayWorkLater } from '#page/api/errorKind.ts';
import { isSame } from '#page/api/isSame.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type Unstored, unstored } from '#page/api/unstored.ts';
import { withOwnChanges } from '#page/api/withOwnChanges.ts';
import { i18n } from '#page/config/i18n.ts';
import { type DashboardPanel, nextPanelId } from '../DashboardPanel.ts';
import { parseDashboard, type ParsedDashboard, serializeDashboard } from '../parsedDashboard.ts';
import * as editor from './editorState.ts';
import { keepUnsaved, type UnsavedDashboard } from './unsavedDashboards.ts';

/** The engine refuses a dashboard without a name. */
const UNNAMED = 'Untitled';

/** After the last of several edits, in milliseconds. */
const AUTOSAVE_DELAY_MS = 900;
/** After a write that failed. */
const RETRY_DELAY_MS = 10_000;

/**
 * One open dashboard: its state, and the one who stores it. Edits are stored by themselves, again and again until the engine
 * has them, also once their page is gone; until then they are kept on this computer.
 */
export class OpenDashboard implements Unstored {
  /** One that no page shows any more goes on until all is stored, or the next page of its dashboard takes it up. */
  isShown = false;
  #state: editor.DashboardEditorState;
  readonly #listeners = new Set<() => void>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #storing: Promise<void> | undefined;
  /** The edits that were sent last. */
  #tried: ParsedDashboard | null = null;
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

  /** For its page; answers how that ends. */
  show(): () => void {
    this.isShown = true;
    return () => void (this.isShown = false);
  }

  readonly getState = (): editor.DashboardEditorState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  readonly edit = (change: editor.Change): void => {
    const before = this.#state;
    const now = change(before);
    this.#state = now;
    if (now.parsed !== before.parsed || now.original !== before.original || now.id !== before.id) this.#keep();
    for (const listener of this.#listeners) listener();
  };

  /** Goes on with edits that were kept. */
  resume({ before, edited }: UnsavedDashboard): void {
    this.edit(editor.initDashboard(before));
    this.edit(editor.startEditing);
    this.edit(editor.updatePanels(edited.panels));
    if (this.#state.id === NEW_DASHBOARD_ID) this.#maybeMade = this.#payload(edited);
  }

  /** Reads what is stored. */
  load(): Promise<null> {
    return this.#withStored(async found => {
      this.edit(editor.initDashboard(parseDashboard(found)));
      this.edit(editor.startEditing);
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
    this.edit(state => ({ ...state, ...fields }));
  }

  /** Keeps what is unsaved, and sees to it that it is stored. */
  #keep(): void {
    const { id, parsed, original } = this.#state;
    clearTimeout(this.#timer);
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
    if (this.#storing || !unstored.has(this)) return;
    const delay = this.#state.parsed === this.#tried ? RETRY_DELAY_MS : AUTOSAVE_DELAY_MS;
    this.#timer = setTimeout(() => void this.#store(), delay);
  }

  #store(): Promise<void> {
    this.#storing ??= this.#write().finally(() => {
      this.#storing = undefined;
      this.#set({ saving: false });
      this.#storeSoon();
    });
    return this.#storing;
  }

  async #write(): Promise<void> {
    // Gone, refused, or left to a user who has signed out.
    if (!unstored.has(this)) return;
    const { id } = this.#state;
    clearTimeout(this.#timer);
    this.#tried = this.#state.parsed;
    this.#set({ saving: true });
    try {
      // The host sends everything to the workspace that is selected.
      if (this.owner && !this.owner.startsWith(`${await window.qan.workspace.getActive()} `)) return;
      await (id === NEW_DASHBOARD_ID ? this.#create() : this.#withStored(found => this.#put(found)));
      this.#set({ problem: null });
    } catch (cause) {
      this.#set({ problem: cause });
      // The same again would end the same way. The next edit is another attempt.
      if (isRefusal(cause) && !mayWorkLater(cause) && this.#state.parsed === this.#tried) this.#forget();
    }
  }

  /** Reads and writes of one dashboard follow one another, also those of another page that shows it. */
  #withStored<Answer>(use: (found: Dashboard) => Promise<Answer>): Promise<Answer> {
    const { id } = this.#state;
    const read = async () => (await DashboardService.getDashboard(id)).data?.dashboard;
    return withStored([...qk.dashboards.detail(), id], read, use);
  }

  /** The engine only stores whole dashboards: what others have changed since is read just before, and stays. */
  async #put(found: Dashboard): Promise<void> {
    const stored = parseDashboard(found);
    const before = this.#state.original!.panels;
    // A colleague may have added a panel under the same number. An equal one is the own, whose answer was lost.
    const isTaken = (panel: DashboardPanel) =>
      before.every(({ id }) => id !== panel.id) &&
      stored.panels.some(other => other.id === panel.id && !isSame(other, panel));
    const own = this.#state.parsed!.panels;
    if (own.some(isTaken)) {
      let free = nextPanelId([...stored.panels, ...own]);
      this.edit(editor.updatePanels(own.map(panel => (isTaken(panel) ? { ...panel, id: free++ } : panel))));
    }
    const parsed = this.#state.parsed!;
    this.#tried = parsed;
    const panels = withOwnChanges(({ id }) => id, before, parsed.panels, stored.panels);
    await DashboardService.updateDashboard(this.#state.id, serializeDashboard({ ...stored, panels }));
    this.edit(editor.setOriginal(parsed));
  }

  async #create(): Promise<void> {
    const parsed = this.#state.parsed!;
    const earlier = this.#maybeMade;
    const made = earlier && (await findEqual(earlier));
    if (made) return this.#set({ id: made, original: { ...parsed, panels: parseDashboard(earlier).panels } });
    this.#maybeMade = this.#payload(parsed);
    const answer = await DashboardService.addDashboard(this.#maybeMade);
    const id = answer.data?.dashboardSum?.id;
    // Without an id in the answer it is stored all the same: the list shows it, and another attempt would make a second.
    this.#set({ id: id ?? '', original: parsed });
  }

  #payload(dashboard: ParsedDashboard): Dashboard {
    return serializeDashboard({ ...dashboard, id: NEW_DASHBOARD_ID, name: dashboard.name || UNNAMED });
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
