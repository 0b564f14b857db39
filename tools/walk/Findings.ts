/** An amount, or a word, that a view shows. */
interface Fact {
  /** What it says something of: all that are called alike must be alike. */
  of: string;
  /** Undefined: the view says that there is nothing. */
  amount: number | string | undefined;
  address: string;
  /** Where in the view it stands. */
  place: string;
}

export interface Contradiction {
  fact: Fact;
  /** What most others say; absent: the fact can't be true by itself. */
  most?: Fact;
}

/** Both amounts may have been rounded. */
const TOLERANCE = 0.011;

function isSame({ amount: one = 0 }: Fact, { amount: other = 0 }: Fact): boolean {
  return one === other || Math.abs(Number(one) - Number(other)) <= TOLERANCE;
}

/** Of equally many the first. */
function mostCommon(facts: readonly Fact[]): Fact {
  const support = (fact: Fact) => facts.filter(other => isSame(fact, other)).length;
  return facts.reduce((best, fact) => (support(fact) > support(best) ? fact : best));
}

/** Collects what views show, and finds what contradicts the others. */
export class Findings {
  readonly #facts = new Map<string, Fact[]>();
  readonly #wrong: Fact[] = [];
  #judged = 0;

  add(fact: Fact): void {
    const known = this.#facts.get(fact.of);
    if (known) known.push(fact);
    else this.#facts.set(fact.of, [fact]);
  }

  /** Notes what needs no other view to be judged. */
  judge(isTrue: boolean, fact: Fact): void {
    this.#judged++;
    if (!isTrue) this.#wrong.push(fact);
  }

  get pairs(): number {
    return [...this.#facts.values()].reduce((sum, facts) => sum + facts.length - 1, this.#judged);
  }

  contradictions(): Contradiction[] {
    const pairs = [...this.#facts.values()].flatMap(facts => {
      const most = mostCommon(facts);
      return facts.filter(fact => !isSame(fact, most)).map(fact => ({ fact, most }));
    });
    return [...this.#wrong.map(fact => ({ fact })), ...pairs];
  }
}
