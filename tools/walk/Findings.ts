/** One amount that a view shows. */
interface Fact {
  /** What it is the amount of: all that are called alike must be alike. */
  of: string;
  /** Undefined: the view says that there is nothing. */
  amount: number | undefined;
  address: string;
  /** Where in the view it stands. */
  place: string;
}

export interface Contradiction {
  of: string;
  first: Fact;
  other: Fact;
}

/** Both amounts may have been rounded. */
const TOLERANCE = 0.011;

const isSame = (a: number | undefined, b: number | undefined) => Math.abs((a ?? 0) - (b ?? 0)) <= TOLERANCE;

/** Collects what views show, and finds what contradicts the first that told of it. */
export class Findings {
  readonly #facts = new Map<string, Fact[]>();

  add(fact: Fact): void {
    const known = this.#facts.get(fact.of);
    if (known) known.push(fact);
    else this.#facts.set(fact.of, [fact]);
  }

  get pairs(): number {
    return [...this.#facts.values()].reduce((sum, facts) => sum + facts.length - 1, 0);
  }

  contradictions(): Contradiction[] {
    return [...this.#facts].flatMap(([of, [first, ...others]]) =>
      others.filter(({ amount }) => !isSame(amount, first!.amount)).map(other => ({ of, first: first!, other })),
    );
  }
}
