/*
 * Answers each question with one message; a failure travels as a string, since a rejected promise
 * here wouldn't raise the page's error event.
 */
import { officeText, type OfficeKind } from './documentTexts.ts';

export interface OfficeQuestion {
  kind: OfficeKind;
  content: ArrayBuffer;
}
export type OfficeAnswer = { text: string } | { error: string };

addEventListener('message', ({ data: { kind, content } }: MessageEvent<OfficeQuestion>) => {
  officeText(kind, content).then(
    text => postMessage({ text } satisfies OfficeAnswer),
    (error: unknown) => postMessage({ error: String(error) } satisfies OfficeAnswer),
  );
});
