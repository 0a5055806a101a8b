// The handlers of the console's administration pages, which come with the first of them.
import '../console/admin';
