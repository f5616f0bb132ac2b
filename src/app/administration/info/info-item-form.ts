import type { Media } from '../../shared/files/media-fields.component';
import type { Picture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';

/** The controls that a new and a stored item have in common. */
export const infoItemControls = () => ({
  itemName: required(),
  media: optional<Media>(),
  itemimage: optional<Picture>(),
  itemVideoLink: optional(),
  url: optional(),
  address: optional(),
});
