import { Button } from '@velmora/ui/button/button';
import { useState, type ReactNode } from 'react';

export interface OpenerProps {
  words: string;
  /** The keys that open what the picture shows. */
  keys?: string;
  children: (close: () => void) => ReactNode;
}

/** A button that opens an example's dialog. */
export function Opener({ words, keys = 'Enter', children }: OpenerProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button variant="outline" data-keys={keys} onClick={() => setOpen(true)}>
        {words}
      </Button>
      {isOpen && children(() => setOpen(false))}
    </>
  );
}
