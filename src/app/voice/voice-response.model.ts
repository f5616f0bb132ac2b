/** The voice assistant's answer to an intent. Fields that aren't listed here are sent back unchanged. */
export interface VoiceIntentResponse {
  /** Null until the customer has stored an answer. */
  voiceuserinterfaceId: number | null;
  voicecommandname: string;
  voiceresponse: string | null;
}
