/** A fact of a view that goes on for long, such as the names of all accounts. */
const LONG_FACT = /^(- .{80}).{40,}$/gm;

/** A long question without its middle: it begins with what the page tells of its view, and ends with what was asked. */
export function shortened(question: string, length: number): string {
  if (question.length <= length) return question;
  const text = question.replace(LONG_FACT, '$1…');
  const half = Math.floor(length / 2);
  return text.length <= length ? text : `${text.slice(0, half)}\n…\n${text.slice(-half)}`;
}
