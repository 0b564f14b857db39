/*
 * Declares how the page steers browser views: its calls are messages that return nothing, so what
 * became of them shows only in the pushed `BrowserViewState`.
 */
import { z } from 'zod';
import { message, push } from './table.ts';

const viewBounds = z.object({ x: z.number(), y: z.number(), width: z.number(), height: z.number() });
/** In the page's CSS pixels, relative to its viewport; fractions allowed. */
export type ViewBounds = z.infer<typeof viewBounds>;

/**
 * `type` picks the form: { type: 'back' } passes alone, while { type: 'url' } without its `url` is
 * refused.
 */
const navigateAction = z.discriminatedUnion('type', [
  z.object({ type: z.literal('url'), url: z.string() }),
  z.object({ type: z.enum(['back', 'forward', 'reload']) }),
]);
export type NavigateAction = z.infer<typeof navigateAction>;

export interface BrowserViewState {
  tabId: string;
  url: string;
  title: string;
  canGoBack: boolean;
  canGoForward: boolean;
  loading: boolean;
  /** The page's icon as a data URI. */
  favicon?: string;
}

/**
 * One `onState` channel serves all tabs, so listeners tell them apart by `tabId`. A zoom of 0 or
 * less fails the check.
 */
export const browserView = {
  attach: message('browser-view:attach', [z.string(), z.string(), viewBounds]),
  setBounds: message('browser-view:set-bounds', [z.string(), viewBounds]),
  setVisible: message('browser-view:set-visible', [z.string(), z.boolean()]),
  navigate: message('browser-view:navigate', [z.string(), navigateAction]),
  destroy: message('browser-view:destroy', [z.string()]),
  setZoom: message('browser-view:set-zoom', [z.string(), z.number().positive()]),
  onState: push<BrowserViewState>('browser-view:state'),
};
