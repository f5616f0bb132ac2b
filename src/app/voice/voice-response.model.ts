/** Its other members go back as they came. */
export interface VoiceIntentResponse {
  /** None until the customer has stored an answer. */
  voiceuserinterfaceId: number | null;
  voicecommandname: string;
  voiceresponse: string | null;
}
