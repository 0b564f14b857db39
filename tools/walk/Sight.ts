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

export interface Chart {
  card: string;
  kind: 'treemap' | 'ring' | 'flow';
  total: number;
  parts: { name: string; amount: number }[];
}

export interface TableRow {
  key: string;
  name: string;
  /** What the row's data call an id. */
  ids: Record<string, string>;
  /** By column. */
  amounts: Record<string, number>;
}

export interface Table {
  card: string;
  /** Stands in the details of another table's row. */
  inner: boolean;
  /** All its rows are known, also those of other pages. */
  whole: boolean;
  columns: string[];
  rows: TableRow[];
}

/** What a view shows. */
export interface Sight {
  address: string;
  figures: Figure[];
  charts: Chart[];
  /** Of a calendar. */
  days: { date: string; amount: number; about: boolean }[];
  tables: Table[];
  /** What stands in the place of what is empty or failed. */
  notes: string[];
}

/** A table's row with what its details show, tab by tab. */
export interface OpenedRow {
  key: string;
  parts: { name: string; sight: Sight }[];
}
