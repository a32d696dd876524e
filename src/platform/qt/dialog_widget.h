#pragma once

namespace tsrn {

class Dialog;

namespace toolkit {

/// Shows an open dialog and returns when it has closed.
void RunModalWidget(Dialog& dialog);

}  // namespace toolkit
}  // namespace tsrn
