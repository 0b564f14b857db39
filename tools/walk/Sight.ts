/** An amount that a view writes down. */
export interface Figure {
  /** The heading of the card around it. */
  card: string;
  /** The text before it. */
  label: string;
  amount: number;
  /** Its sign, such as "$". */
  currency: string;
  /** Marked with "≈". */
  about: boolean;
}

interface Part {
  name: string;
  amount: number;
  /** With which the view compares it, if it does. */
  previous?: number | undefined;
}

export interface Chart {
  card: string;
  kind: 'treemap' | 'ring' | 'trend';
  total: number;
  parts: Part[];
}

export interface TableRow {
  key: string;
  name: string;
  /** What the row's data call an id. */
  ids: Record<string, string>;
  /** By column. */
  amounts: Record<string, number>;
  /** With which the table compares them, if it does. */
  previous: { payment?: number | undefined; invoice?: number | undefined };
}

export interface Table {
  card: string;
  /** All its rows are known, also those of other pages. */
  whole: boolean;
  columns: string[];
  rows: TableRow[];
}

/** What a view shows. */
export interface Sight {
  address: string;
  figures: Figure[];
  /** Amounts that are compared with others, outside the tables. */
  changes: { card: string; current: number; previous: number }[];
  charts: Chart[];
  /** Of a calendar. */
  days: { date: string; amount: number; about: boolean }[];
  tables: Table[];
  /** The names of its selectors. */
  selectors: string[];
  /** What is said of an account's prepaid money. */
  balance?: string | undefined;
  /** Addresses of bills that it leads to. */
  links: string[];
  /** All that is written in percent. */
  shares: string[];
  /** What stands in the place of what is empty or failed. */
  notes: string[];
}

/** A table's row with what its details show, tab by tab. */
export interface OpenedRow {
  key: string;
  parts: { name: string; sight: Sight }[];
}

/** Something else that opens, with the amount that stood on it. */
export interface Opened {
  amount: number | undefined;
  sight: Sight;
}
