export interface HistoryField {
  /** Must be unique within one record. */
  label: string;
  value: string;
}

/** The content of an old version as read-only fields. */
export function HistoryFields({ fields, testId }: { fields: readonly HistoryField[]; testId?: string }) {
  return (
    <dl data-test={testId} className="flex flex-col gap-3">
      {fields.map(({ label, value }) => (
        <div key={label}>
          <dt className="text-xs text-muted">{label}</dt>
          <dd className="mt-0.5 min-h-5 text-sm wrap-anywhere whitespace-pre-wrap">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
