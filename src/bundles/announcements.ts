// The announcement page's own script.
import '../shell/announcements/page';
