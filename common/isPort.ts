/**
 * Takes whole numbers from 1 to 65535; 0, fractions and NaN fail.
 */
export const isPort = (port: number): boolean => Number.isInteger(port) && port >= 1 && port <= 65_535;
