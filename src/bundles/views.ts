// Reports and trees.
import '../core/reportviewer';
import '../core/tree';
