/** The only addresses that the console shows in a frame. */
export const videoPlayers = [
  'https://www.youtube.com/embed/',
  'https://www.youtube-nocookie.com/embed/',
  'https://player.vimeo.com/video/',
];
