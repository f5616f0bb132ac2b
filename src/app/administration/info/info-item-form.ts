import type { Media } from '../../shared/files/media-fields.component';
import type { Picture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';

/** The controls that the forms for new and stored items share. */
export const infoItemControls = () => ({
  itemName: required(),
  media: optional<Media>(),
  itemimage: optional<Picture>(),
  itemVideoLink: optional(),
  url: optional(),
  address: optional(),
});
