import { Menu, type MenuItemConstructorOptions, type WebContents } from 'electron';

/** Offers with a right click what can be done to text; the platform shows nothing by itself. */
export function offerTextMenu(contents: WebContents): void {
  contents.on('context-menu', (_event, { isEditable, selectionText, editFlags, frame, menuSourceType }) => {
    const copy: MenuItemConstructorOptions = { role: 'copy', enabled: editFlags.canCopy };
    const forField: MenuItemConstructorOptions[] = [
      { role: 'cut', enabled: editFlags.canCut },
      copy,
      { role: 'paste', enabled: editFlags.canPaste },
      { type: 'separator' },
      { role: 'selectAll', enabled: editFlags.canSelectAll },
    ];
    const items = isEditable ? forField : selectionText ? [copy] : [];
    if (items.length > 0)
      Menu.buildFromTemplate(items).popup({ frame: frame ?? undefined, sourceType: menuSourceType });
  });
}
