/*
 * Turns a file into an attachment by the first kind that matches: pictures are compressed, PDFs
 * stay whole as data URLs, and office files and texts are reduced to their text. A failure while
 * reading is logged and becomes null, so one broken file doesn't reject a batch.
 */
import { type ChatAttachment, newId, readAsDataUrl, textAttachment } from './attachment.ts';
import { compressImage } from './compressImage.ts';
import {
  DOCX_MIME,
  isDocx,
  isImage,
  isPdf,
  isPptx,
  isSpreadsheet,
  isTextFile,
  PDF_MIME,
  PPTX_MIME,
  XLSX_MIME,
} from './fileKinds.ts';
import { readOffice } from './readOffice.ts';
import { readText } from './readText.ts';

async function convert(file: File): Promise<ChatAttachment | null> {
  if (isImage(file)) return compressImage(file);
  if (isPdf(file)) {
    const dataUrl = await readAsDataUrl(file);
    return { id: newId(), kind: 'doc', dataUrl, text: '', mediaType: PDF_MIME, name: file.name || 'document.pdf' };
  }
  if (isDocx(file)) return textAttachment(file.name, await readOffice('docx', file), DOCX_MIME);
  if (isPptx(file)) return textAttachment(file.name, await readOffice('pptx', file), PPTX_MIME);
  // Stands before the check for texts, so a file named .xlsx is unpacked even if its type says
  // text/plain.
  if (isSpreadsheet(file)) return textAttachment(file.name, await readOffice('sheet', file), XLSX_MIME);
  if (isTextFile(file)) return textAttachment(file.name, await readText(file), file.type || 'text/plain');
  return null;
}

/** Null when the file can't be used. */
export async function fileToAttachment(file: File): Promise<ChatAttachment | null> {
  try {
    // Without this await a rejected promise would leave the function past the catch below.
    return await convert(file);
  } catch (error) {
    console.warn('[agent] an attachment could not be read', error);
    return null;
  }
}
