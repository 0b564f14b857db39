import type { ClipboardEvent, DragEvent } from 'react';
import { PDF_MIME } from './fileKinds.ts';

/** Handlers for a place that takes files by dropping them. */
export const dropTarget = (add: (files: Iterable<File>) => void) => ({
  onDragOver: (event: DragEvent) => {
    // A text that is dragged stays the text field's own business.
    if (event.dataTransfer.types.includes('Files')) event.preventDefault();
  },
  onDrop: (event: DragEvent) => {
    const { files } = event.dataTransfer;
    if (!files.length) return;
    event.preventDefault();
    event.stopPropagation();
    add(files);
  },
});

/** Spreadsheets put a picture of the cells beside their text. A picture from a page comes as HTML too, but without text. */
function hasFormattedText({ clipboardData }: ClipboardEvent): boolean {
  const html = new DOMParser().parseFromString(clipboardData.getData('text/html'), 'text/html');
  return Boolean(html.body.textContent.trim() && clipboardData.getData('text/plain').trim());
}

/** Takes pasted pictures and PDF documents; any other paste is a text. */
export const pasteFiles = (add: (files: Iterable<File>) => void) => (event: ClipboardEvent) => {
  if (hasFormattedText(event)) return;
  const files = [...event.clipboardData.items]
    .filter(({ kind, type }) => kind === 'file' && (type.startsWith('image/') || type === PDF_MIME))
    .map(item => item.getAsFile())
    .filter(file => file !== null);
  if (!files.length) return;
  event.preventDefault();
  add(files);
};
