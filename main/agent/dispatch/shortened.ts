/** A long question without its middle: it begins with what the page tells of its view, and ends with what was asked. */
export function shortened(question: string, length: number): string {
  const half = length / 2;
  return question.length <= length ? question : `${question.slice(0, half)}\n…\n${question.slice(-half)}`;
}
