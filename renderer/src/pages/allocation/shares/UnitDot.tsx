export function UnitDot({ color }: { color: string }) {
  return <span aria-hidden className="size-[7px] shrink-0 rounded-full" style={{ background: color }} />;
}
