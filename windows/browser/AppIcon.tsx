interface AppIconProps {
  size: number;
  /** The accessible name, for an icon without a text beside it. */
  label?: string;
}

/** The application's icon, a lens. It keeps its colours in every appearance. */
export function AppIcon({ size, label }: AppIconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
    >
      <rect x="1.5" y="1.5" width="21" height="21" rx="5.5" fill="#3a3a3f" stroke="#5a5a60" />
      <circle cx="12" cy="12" r="6.5" fill="#161617" stroke="#ececee" strokeWidth="1.75" />
      <path d="M12 8.75A3.25 3.25 0 0 0 8.75 12" stroke="#5aa2f7" strokeWidth="1.75" strokeLinecap="round" />
    </svg>
  );
}
