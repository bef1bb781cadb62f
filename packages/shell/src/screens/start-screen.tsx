import { Logo } from '@velmora/ui/brand/logo';
import type { ReactNode } from 'react';

export interface StartScreenProps {
  title: string;
  description: ReactNode;
  /** The value of the screen's `data-test` attribute. */
  testId: string;
  children?: ReactNode;
}

/** The frame of the screens that are shown instead of the workspace: one column, which scrolls in a low window. */
export function StartScreen({ title, description, testId, children }: StartScreenProps) {
  return (
    <main data-test={testId} className="flex h-full overflow-y-auto bg-canvas p-6">
      <div className="m-auto flex w-full max-w-105 flex-col items-center gap-6">
        <div className="flex flex-col items-center gap-2 text-center">
          <Logo className="mb-3" />
          <h1 className="text-xl font-semibold">{title}</h1>
          <p className="text-balance break-keep text-muted">{description}</p>
        </div>
        {children}
      </div>
    </main>
  );
}
