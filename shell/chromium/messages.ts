// What travels between the host and the scripts that it puts into a page, all of it as JSON.
import type { FileFilter, Rect } from '../index.ts';

/** From the page's side of the bridge. */
export interface FromPage {
  /** Set for requests, which are answered. */
  id?: number;
  channel?: string;
  args?: unknown[];
  /** The first message of a document: its receiver waits under the agreed global. */
  ready?: true;
  /** The page asked for a new window. */
  open?: string;
  /** Where the window was when the call was made: x, y, width, height. */
  bounds: [number, number, number, number];
}

/** To the receiver of the page's side of the bridge. */
export type ToPage =
  | { id: number; value?: unknown }
  | { id: number; error: string }
  | { channel: string; payload?: unknown }
  /** One of the above as a large text: the answer of request `answers`, else a push. Pushes keep their order. */
  | (LargeText & { answers?: number })
  /** The text is itself what the request is answered with. */
  | (LargeText & { answersWithText: number });

/** A text that comes with that number over the connection under `path`. */
interface LargeText {
  text: number;
  path: string;
}

/** From the desktop's side of a page. */
export type FromDesktop =
  | { kind: 'ready' }
  /** Size, visibility or focus of the window changed. */
  | { kind: 'window'; focused: boolean }
  | { kind: 'bounds'; bounds: Rect }
  | { kind: 'toggleMaximize' }
  | { kind: 'key'; key: string }
  | { kind: 'reload'; force: boolean }
  | { kind: 'open'; url: string }
  | { kind: 'menu' }
  | { kind: 'choose'; entry: number }
  | { kind: 'dialog'; id: number; step: DialogStep }
  | { kind: 'view'; id: number; event: SurfaceEvent };

/** What the host calls on the desktop's side of a page. */
export interface DesktopCalls {
  setKeys(keys: string[]): void;
  menu(entries: MenuEntry[]): void;
  dialog(id: number, request: DialogRequest): void;
  dialogListing(id: number, listing: FolderListing): void;
  /** The file exists: the user must say that it may be replaced. */
  dialogExists(id: number, name: string): void;
  closeDialog(id: number): void;
  /** The views that lie over the page, the topmost last. */
  views(views: { id: number; bounds: Rect; background: string }[]): void;
  frame(id: number, address: string): void;
  cursor(id: number, cursor: string): void;
  /** Puts the text into the clipboard. */
  copy(text: string): void;
}

/** A line of a menu: a heading, an entry that can be chosen, or, without a label, a line between groups. */
export interface MenuEntry {
  label: string;
  heading?: boolean;
  enabled?: boolean;
  /** An icon before the label, as a data address. */
  picture?: string;
}

export interface DialogRequest {
  mode: 'save' | 'open';
  title: string;
  name: string;
  filters: FileFilter[];
}

export interface FolderListing {
  folder: string;
  /** From the root down to the folder. */
  path: { name: string; folder: string }[];
  entries: { name: string; isFolder: boolean }[];
  error?: string;
}

export type DialogStep =
  | { do: 'list'; folder: string | null; name?: string }
  | { do: 'choose'; folder: string; name: string; replace: boolean }
  | { do: 'cancel' };

/** Input for a view, its parameters named as in the debugging protocol. */
export type SurfaceEvent =
  | { do: 'mouse'; params: Record<string, unknown> }
  | { do: 'key'; params: Record<string, unknown> }
  | { do: 'text'; text: string }
  | { do: 'reload'; force: boolean };
