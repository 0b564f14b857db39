/**
 * A quantity or a share in the marks that money has in every interface language: "3.470 GB" beside "$4.75K" could be read
 * in two ways.
 */
export const numberText = (value: number, options: Intl.NumberFormatOptions = { maximumFractionDigits: 2 }): string =>
  value.toLocaleString('en', options);

/** "12.5%" of a part, 0.125. */
export const shareText = (part: number, minimumFractionDigits = 1): string =>
  numberText(part, { style: 'percent', minimumFractionDigits, maximumFractionDigits: 1 });
