// The editor with the parts that the settings name, as one piece that is loaded where somebody writes.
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
