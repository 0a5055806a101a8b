// Fields that upload files on pages of the alternate style.
import '../variants/alternate/files';
