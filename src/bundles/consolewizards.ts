// The wizards of the design console, which come with its first dialog.
import '../console/wizards';
