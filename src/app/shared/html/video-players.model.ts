/** The only places whose pages are shown in a frame of the console. */
export const videoPlayers = [
  'https://www.youtube.com/embed/',
  'https://www.youtube-nocookie.com/embed/',
  'https://player.vimeo.com/video/',
];
