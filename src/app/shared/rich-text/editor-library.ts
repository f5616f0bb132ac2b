// The rich-text editor with the plugins that `RichTextConfigService` names. It is one chunk, loaded on first use.
import hugerte from 'hugerte';

import 'hugerte/icons/default';
import 'hugerte/models/dom';
import 'hugerte/plugins/autolink';
import 'hugerte/plugins/autoresize';
import 'hugerte/plugins/code';
import 'hugerte/plugins/image';
import 'hugerte/plugins/link';
import 'hugerte/plugins/lists';
import 'hugerte/plugins/table';
import 'hugerte/skins/content/default/content.js';
import 'hugerte/skins/ui/oxide/content.js';
import 'hugerte/skins/ui/oxide/skin.js';
import 'hugerte/themes/silver';

export { hugerte };
