import { platform } from 'node:process';

/**
 * The browser's binding behind the bridge. Our script, the document's first, removes it before the page's own code
 * runs.
 */
export const BRIDGE_BINDING = 'tesvoBridge';
/** The binding and the name of the world beside the page. */
export const DESKTOP_WORLD = 'tesvoDesktop';

/** The binding and the name of the world beside an embedded foreign page. */
export const FOREIGN_WORLD = 'tesvoForeign';
/** The binding behind a foreign page's clipboard, out of its code's reach as the bridge's. */
export const COPY_BINDING = 'tesvoCopy';

/** A function of `page/`, which is checked against the browser's types and not against Node's, as source text. */
async function sourceOf(file: string, name: string): Promise<string> {
  const address = new URL(`./page/${file}.ts`, import.meta.url).href;
  const module = (await import(/* @vite-ignore */ address)) as Record<string, unknown>;
  return String(module[name]);
}

/** The script that gives the document at `address` its bridge, and no other. */
export async function bridgeScript(address: string, receiver: string): Promise<string> {
  // Loaded only now, so that the browser, which takes longer to come, is started first.
  const [{ table }, { describe, makeBridge }] = await Promise.all([
    import('#bridge/index.ts'),
    import('#bridge/makeBridge.ts'),
  ]);
  const description = describe(table);
  const options = { binding: BRIDGE_BINDING, receiver, address, platform, description };
  const [install, receiveTexts] = await Promise.all([
    sourceOf('bridge', 'installBridge'),
    sourceOf('largeTexts', 'receiveLargeTexts'),
  ]);
  return `(${install})(${JSON.stringify(options)}, ${makeBridge.toString()}, ${receiveTexts})`;
}

/** Keys that are known from the start can't slip through to the page. */
export async function desktopScript(keys: string[]): Promise<string> {
  const [install, showMenu, showFileDialog, createSurface] = await Promise.all([
    sourceOf('desktop', 'installDesktop'),
    menuScript(),
    sourceOf('fileDialog', 'showFileDialog'),
    sourceOf('surface', 'createSurface'),
  ]);
  const parts = `{ showMenu: ${showMenu}, showFileDialog: ${showFileDialog}, createSurface: ${createSurface} }`;
  return `(${install})(${JSON.stringify(DESKTOP_WORLD)}, ${JSON.stringify(keys)}, ${parts})`;
}

export const menuScript = (): Promise<string> => sourceOf('menu', 'showMenu');

export async function foreignScripts() {
  const [watch, copies, iconAddress, cursorAt] = await Promise.all([
    sourceOf('foreign', 'watchForeignPage'),
    sourceOf('foreign', 'watchCopies'),
    sourceOf('foreign', 'iconAddress'),
    sourceOf('foreign', 'cursorAt'),
  ]);
  return {
    watch: `(${watch})(${JSON.stringify(FOREIGN_WORLD)})`,
    watchCopies: `(${copies})(${JSON.stringify(COPY_BINDING)})`,
    iconAddress,
    cursorAt,
  };
}
