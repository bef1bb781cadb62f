import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';
import { SidebarShell, type SidebarFrame } from './sidebar-shell';

export interface MainShellProps extends SidebarFrame {
  /**
   * The main heading for people who use a screen reader, usually the name of the app. Null if the screen shows one of its
   * own.
   */
  heading: string | null;
  className?: string;
  sidebarClass?: string;
  mainClass?: string;
  sidebar: ReactNode;
  /** Dialogs, large pictures and messages above the app. */
  overlays?: ReactNode;
  children?: ReactNode;
}

/** The frame of an app: its sidebar, and its main area beside it. */
export function MainShell({
  heading,
  className,
  sidebarClass,
  mainClass,
  sidebar,
  overlays,
  children,
  ...frame
}: MainShellProps) {
  return (
    <div className={cn('flex h-full', className)}>
      <SidebarShell {...frame} className={sidebarClass}>
        {sidebar}
      </SidebarShell>
      <main className={cn('min-w-0 flex-1', mainClass)}>
        {heading !== null && <h1 className="sr-only">{heading}</h1>}
        {children}
      </main>
      {overlays}
    </div>
  );
}
