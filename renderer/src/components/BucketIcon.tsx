/** A storage bucket. */
export function BucketIcon({ className }: { className?: string }) {
  // The strokes take the surrounding text colour through currentColor, and a size class in
  // className outweighs the width and height attributes.
  return (
    <svg
      aria-hidden
      viewBox="0 0 24 24"
      width="24"
      height="24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.75}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={className}
    >
      <ellipse cx="12" cy="6" rx="8" ry="3" />
      <path d="m4 6 1.9 11.6C6.2 19.5 8.8 21 12 21s5.8-1.5 6.1-3.4L20 6" />
    </svg>
  );
}
