const BEGIN = '<think>';
const END = '</think>';

/**
 * Some servers hand out what a model thinks as the beginning of its message. Takes a message piece by piece and answers
 * what of it is for the user; the model gets all of it back when it goes on.
 */
export function hideThoughts(): (piece: string) => string {
  let said: string | undefined = '';
  return piece => {
    if (said === undefined) return piece;
    said += piece;
    const text = said.trimStart();
    if (!text.startsWith(BEGIN) && !BEGIN.startsWith(text)) {
      const whole = said;
      said = undefined;
      return whole;
    }
    const end = text.indexOf(END);
    if (end < 0) return '';
    said = undefined;
    return text.slice(end + END.length).trimStart();
  };
}
