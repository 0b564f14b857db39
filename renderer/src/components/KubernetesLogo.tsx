/**
 * Draws the logo as inline SVG: a filled seven-sided shape, a ring, and one short line repeated as
 * spokes. Each spoke is turned about the ring's centre by a multiple of 360 / 7, so index 2 stands
 * at about 102.9 degrees.
 */
const SPOKES = Array.from({ length: 7 }, (_, index) => (index * 360) / 7);

/** A helm with seven spokes. */
export function KubernetesLogo({ size = 16 }: { size?: number }) {
  // The size changes only width and height; the coordinates stay in the 32-unit view box and scale
  // along.
  return (
    <svg viewBox="0 0 32 32" width={size} height={size} role="img" aria-label="Kubernetes" className="shrink-0">
      <path
        fill="#326ce5"
        stroke="#326ce5"
        strokeWidth="3"
        strokeLinejoin="round"
        d="M16 2.5 26.95 7.77 29.65 19.62 22.07 29.11H9.93L2.35 19.62 5.05 7.77Z"
      />
      <g fill="none" stroke="#fff" strokeWidth="1.7" strokeLinecap="round">
        <circle cx="16" cy="16.5" r="6.5" />
        {SPOKES.map(angle => (
          <path key={angle} d="M16 14.2V6.8" transform={`rotate(${angle} 16 16.5)`} />
        ))}
      </g>
      <circle cx="16" cy="16.5" r="1.5" fill="#fff" />
    </svg>
  );
}
