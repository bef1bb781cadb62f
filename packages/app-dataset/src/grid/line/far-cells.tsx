interface FarCellsProps {
  count: number;
  className: string;
  words?: string;
}

/** Reserves the space of distant cells, with their text for the Find Bar. */
export const FarCells = ({ count, className, words }: FarCellsProps) => (
  <td colSpan={count} className={className}>
    {words && (
      <div className="h-5 overflow-clip whitespace-pre text-transparent [content-visibility:auto]">
        {words}
      </div>
    )}
  </td>
);
