/** Whether an answer, its body given as text, refuses a person whose phone is not verified yet. */
export function isPhoneVerifyRequired(status: number, body: string): boolean {
  if (status !== 403) return false;
  try {
    const answer = JSON.parse(body) as { code?: unknown } | null;
    return answer?.code === 'phone_verification_required';
  } catch {
    return false;
  }
}
