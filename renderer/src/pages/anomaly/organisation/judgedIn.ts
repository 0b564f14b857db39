/** An organisation's accounts of several currencies are judged together in that of the rates: its thresholds are in it. */
export const JUDGED_IN = 'USD';
