/** A formatted amount whose whole part stands out: currency sign and cents step back. */
export function MoneyFigures({ text }: { text: string }) {
  const [, minus = '', sign, whole, cents = '', unit = '', code] =
    /^(-?)(\D*)([\d,]+)(\.\d+)?([KMB]?)(.*)$/.exec(text) ?? [];
  if (!whole) return text;
  return (
    <>
      {minus}
      <span className="font-normal text-muted-foreground">{sign}</span>
      {whole}
      {/* "1.23K" has no cents: its decimals count like the rest. */}
      {unit ? cents + unit : <span className="font-normal text-muted-foreground">{cents}</span>}
      {code && <span className="font-normal text-muted-foreground">{code}</span>}
    </>
  );
}
