const BEGIN = '<think>';
const END = '</think>';

interface Shown {
  text: string;
  /** So many characters that were shown before turn out to be thoughts. */
  withdrawn: number;
}

/**
 * Some servers hand out what a model thinks as the beginning of its message, a few without the mark that opens it. Takes a
 * message piece by piece and answers what of it is for the user; the model gets all of it back when it goes on.
 */
export function hideThoughts(): (piece: string) => Shown {
  let said = '';
  let shown = 0;
  let isOver = false;
  return piece => {
    if (isOver) return { text: piece, withdrawn: 0 };
    const end = (said += piece).indexOf(END, said.length - piece.length - END.length);
    // An answer may be about such marks.
    if (end >= 0 && said[end - 1] !== '`') {
      isOver = true;
      return { text: said.slice(end + END.length).trimStart(), withdrawn: shown };
    }
    const text = said.trimStart();
    if (text.startsWith(BEGIN) || BEGIN.startsWith(text)) return { text: '', withdrawn: 0 };
    const news = said.slice(shown);
    shown = said.length;
    return { text: news, withdrawn: 0 };
  };
}
