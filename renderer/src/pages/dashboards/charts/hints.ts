/** What panels say in place of a chart; the same in every interface language. */
export const HINTS = {
  incomplete: 'Configure this panel to pick a data source',
  loading: 'Loading…',
  failed: 'Error loading data',
  empty: 'No data available',
};
