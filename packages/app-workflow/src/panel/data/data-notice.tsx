import { Icon } from '@velmora/ui/button/icon';

/** Says above or below the data that some of it is missing. */
export function DataNotice({ children }: { children: string }) {
  return (
    <p className="flex items-start gap-1.5 bg-warning-wash px-4 py-2 text-xs text-warning-ink">
      <Icon name="alert" className="mt-px" />
      {children}
    </p>
  );
}

/** The message of a pane without data. */
export function DataEmptyLine({ children }: { children: string | null }) {
  return <p className="px-4 py-8 text-center text-balance text-muted">{children}</p>;
}
