/** The Gmail account through which the letters of a user go out, and the way there. */
export interface GmailStatus {
  connected: boolean
  email: string | null
  /** Somebody is asked for it in the browser. */
  busy: boolean
  progressStage: string | null
  /** Of the last attempt, or the last letter. */
  errorCode: string | null
  diagnostic: object | null
  /** There was one, and Google doesn't take its word any more. */
  reconnectRequired: boolean
}
