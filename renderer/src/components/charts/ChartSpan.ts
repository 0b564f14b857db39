import { createContext } from 'react';

/** The days that the charts inside show. A month of which these are a part is named by them. */
export const ChartSpan = createContext<{ from: string; to: string } | null>(null);
