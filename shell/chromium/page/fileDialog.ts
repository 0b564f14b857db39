/*
 * Builds a modal dialog for opening or saving and turns what the user does into steps for the
 * host, which answers through the three returned functions. It begins by asking for a listing;
 * `list` then stores the answer and draws it, and clicks on folders ask for the next one. A submit
 * only proposes a name: the host either closes the dialog or calls `exists`, after which
 * submitting the same name again means to replace the file. The dialog doesn't close itself.
 */
import type { DialogRequest, DialogStep, FolderListing } from '../messages.ts';

/** Lets the user pick a file. The host lists the folders and closes the dialog. Brought to the page as source text. */
export function showFileDialog(
  layer: ShadowRoot,
  request: DialogRequest,
  tell: (step: DialogStep) => void,
): { list(listing: FolderListing): void; exists(file: string): void; close(): void } {
  const chinese = document.documentElement.lang.startsWith('zh');
  // `save` and `open` are also the values of `request.mode`, which picks the title and the
  // button's label from here.
  const text = chinese
    ? {
        save: '保存',
        open: '打开',
        cancel: '取消',
        replace: '替换',
        exists: '已有同名文件。要替换吗？',
        name: '文件名',
        empty: '没有可选的文件',
      }
    : {
        save: 'Save',
        open: 'Open',
        cancel: 'Cancel',
        replace: 'Replace',
        exists: 'A file of this name exists. Replace it?',
        name: 'File name',
        empty: 'No files to choose from',
      };
  const make = <Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    properties: Partial<HTMLElementTagNameMap[Tag]> = {},
    ...children: (Node | string)[]
  ) => {
    // Sets properties, not attributes, which is why `className` and handlers such as `onclick` can
    // be passed.
    const element = Object.assign(document.createElement(tag), properties);
    element.append(...children);
    return element;
  };
  // Lies inside the dialog and goes with it. The rule for `[hidden]` is needed because `display:
  // flex` on labels would otherwise show the name field in open mode.
  const style = make('style', {
    textContent: `
    dialog { width: 100vw; height: 100vh; max-width: none; max-height: none; margin: 0; padding: 0; border: 0;
      display: grid; place-items: center; background: rgb(0 0 0 / 0.45); scrollbar-color: rgb(var(--border, 58 58 64)) transparent;
      font: 13px/20px 'Inter Variable', var(--script-fonts, system-ui), sans-serif; color: rgb(var(--foreground, 244 244 245)); }
    form { display: grid; grid-template: auto auto 1fr auto auto auto / minmax(0, 1fr); gap: 10px; width: min(640px, 92vw); height: min(480px, 92vh);
      box-sizing: border-box; padding: 16px; border-radius: 12px; background: rgb(var(--popover, 46 46 50));
      border: 1px solid rgb(var(--border, 58 58 64)); box-shadow: 0 16px 48px rgb(0 0 0 / 0.35); }
    [hidden] { display: none !important; }
    h2 { margin: 0; font-size: 14px; font-weight: 600; }
    nav { display: flex; flex-wrap: wrap; gap: 2px; }
    .files { overflow: auto; border: 1px solid rgb(var(--border, 58 58 64)); border-radius: 8px; padding: 4px; }
    button, input, select { font: inherit; color: inherit; border: 1px solid rgb(var(--border, 58 58 64)); border-radius: 6px;
      background: rgb(var(--secondary, 52 52 57)); padding: 4px 12px; }
    nav button, .files button { border: 0; background: none; padding: 3px 8px; text-align: left; }
    .files button { display: block; width: 100%; }
    nav button:hover, .files button:hover, .files button[aria-selected="true"] { background: rgb(var(--accent, 58 58 64)); }
    label { display: flex; align-items: center; gap: 10px; }
    input { flex: 1; min-width: 0; }
    .problem { min-height: 20px; max-height: 60px; overflow: auto; overflow-wrap: anywhere; color: rgb(var(--warning, 251 191 36)); }
    footer { display: flex; justify-content: flex-end; gap: 8px; }
    footer select { margin-right: auto; }
    .main { background: rgb(var(--primary, 237 237 240)); color: rgb(var(--primary-foreground, 24 24 27)); }`,
  });
  const path = make('nav');
  const files = make('div', { className: 'files' });
  const name = make('input', { value: request.name, spellcheck: false });
  // With fewer than two filters there is nothing to pick, but `mayShow` still applies a single
  // one.
  const filter = make('select', { hidden: request.filters.length < 2 });
  request.filters.forEach(({ name: label }, index) => filter.append(make('option', { value: String(index) }, label)));
  const problem = make('div', { className: 'problem' });
  const confirm = make('button', { className: 'main', type: 'submit' }, text[request.mode]);
  const cancel = make('button', { type: 'button', onclick: () => tell({ do: 'cancel' }) }, text.cancel);
  const form = make(
    'form',
    {},
    make('h2', {}, request.title || text[request.mode]),
    path,
    files,
    make('label', { hidden: request.mode === 'open' }, text.name, name),
    problem,
    make('footer', {}, filter, cancel, confirm),
  );
  const dialog = make('dialog', {}, style, form);

  let listing: FolderListing = { folder: '', path: [], entries: [] };
  // The name that the host last reported as taken, or empty. Only a submit of exactly this name
  // asks to replace.
  let replaces = '';
  const mayShow = (file: string) => {
    // Without filters the selected index is -1, so nothing is found and every file shows. Case
    // doesn't matter: the extension `PNG` lets `a.png` through.
    const extensions = request.filters[filter.selectedIndex]?.extensions ?? ['*'];
    return extensions.some(
      extension => extension === '*' || file.toLowerCase().endsWith(`.${extension.toLowerCase()}`),
    );
  };
  // Runs for a clicked file, for typing and for a new listing. Each withdraws the consent to
  // replace, so a changed name is asked about anew. Folder lines end in a slash and so don't match
  // a file's name.
  const select = (file: string) => {
    name.value = file;
    replaces = '';
    problem.textContent = '';
    confirm.textContent = text[request.mode];
    for (const line of files.querySelectorAll('button')) line.ariaSelected = String(line.textContent === file);
  };
  const draw = () => {
    path.replaceChildren(
      ...listing.path.map(part =>
        make('button', { type: 'button', onclick: () => tell({ do: 'list', folder: part.folder }) }, part.name),
      ),
    );
    // Folders pass whatever the filter, or the user couldn't get to the files inside them.
    const shown = listing.entries.filter(entry => entry.isFolder || mayShow(entry.name));
    files.replaceChildren(
      ...shown.map(entry =>
        make(
          'button',
          {
            type: 'button',
            // Sends the folder and the name apart; paths are left to the host.
            onclick: () =>
              entry.isFolder ? tell({ do: 'list', folder: listing.folder, name: entry.name }) : select(entry.name),
            // The first click has already selected the file, so this only submits. It does so just
            // when that click hit this same line, not one that was drawn under the pointer in
            // between.
            ondblclick: event => entry.isFolder || event.target !== clicked || form.requestSubmit(),
          },
          entry.isFolder ? `${entry.name}/` : entry.name,
        ),
      ),
      ...(shown.length ? [] : [text.empty]),
    );
    problem.textContent = listing.error ?? '';
  };
  // The second half of a double click means what the first one hit, not what has come in its place: a folder's first
  // entry, or the answer to a question that nobody has read yet.
  let clicked: EventTarget | null = null;
  const ignoreSecond = (event: MouseEvent) => {
    // `detail` counts the clicks in a row. A press of Enter or Space on a button gives 0 and
    // passes.
    if (event.detail < 2) {
      clicked = event.target;
      return;
    }
    // Also stops the button's own submit. On a double click on "Save", the first click may bring
    // up the question and turn the button into "Replace"; the second must not answer it.
    event.preventDefault();
    event.stopPropagation();
  };
  // Listens while capturing, to come before the handlers of the buttons inside.
  dialog.addEventListener('click', ignoreSecond, true);
  filter.addEventListener('change', draw);
  name.addEventListener('input', () => select(name.value));
  form.addEventListener('submit', event => {
    event.preventDefault();
    const file = name.value.trim();
    if (!file) return;
    // For a taken `a.txt` the first submit sends `replace: false`, the host calls
    // `exists('a.txt')`, and the second submit sends `true`. Typing in between makes it `false`
    // again.
    tell({ do: 'choose', folder: listing.folder, name: file, replace: replaces === file });
  });
  // Comes from the browser on Escape, or from `desktop.ts`, which dispatches it when it keeps that
  // key from the page.
  dialog.addEventListener('cancel', event => {
    // The host takes the dialog away.
    event.preventDefault();
    tell({ do: 'cancel' });
  });
  layer.append(dialog);
  // Keeps the focus here, whatever the page's own menus and dialogs want with it.
  dialog.showModal();
  // Does nothing in open mode, where the field is hidden.
  name.focus();
  // No folder is known yet, so the host decides where to begin.
  tell({ do: 'list', folder: null });
  return {
    list: received => {
      listing = received;
      // A file that was chosen or may be replaced lies in the folder before; another one may have its name here.
      select(request.mode === 'save' ? name.value : '');
      // Must follow `select`, which empties the problem line; the other way round an error in the
      // listing would vanish.
      draw();
      // The folder that was clicked has gone, and the focus with it: keys would reach the page.
      if (!dialog.matches(':focus-within'))
        (request.mode === 'save' ? name : (files.querySelector('button') ?? cancel)).focus();
    },
    exists: file => {
      // Must get the name as it was submitted, trimmed, or the next submit won't match it.
      replaces = file;
      problem.textContent = text.exists;
      confirm.textContent = text.replace;
    },
    close: () => {
      // Gives the focus back.
      dialog.close();
      dialog.remove();
    },
  };
}
