/** Whether the system asks for less motion; read once, so a change shows at the next start of the page. */
export const prefersReducedMotion =
  typeof window !== 'undefined' && (window.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false);
