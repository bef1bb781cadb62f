/** Ends a job with a sentence for the person. Any other error that a job throws is a fault of the site. */
export class JobFailure extends Error {}
