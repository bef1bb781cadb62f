export function workflowAddress(id?: string | null): string {
  return id ? `/workflow/${id}` : '/workflow';
}
