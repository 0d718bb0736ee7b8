#include "widgets/ErrorableCheckboxConfirmWidget.h"

REFLECT(ErrorableCheckboxConfirmWidget, engine::Component)
